import type { UserTO } from '../../records/records';
import type { StatusTable } from '../../shared/status-badge';

/** An evaluation cycle. Each participant is evaluated once in it. */
export interface AdfTO {
  id: number;
  title?: string;
  description?: string;
  publishDate?: string | number;
  expireDate?: string | number;
  expired?: boolean;
}

/** The evaluation of one person in a cycle. If there is none, the server returns a record with the id 0. */
export interface AdfControlTO {
  id: number;
  status?: AdfControlStatus;
  adf?: AdfTO;
  adfType?: { title?: string };
  evaluated?: UserTO;
  /** The evaluator's comment. `evaluatedComment` is the reply of the evaluated person. Both are rich text. */
  evaluatorComment?: string | null;
  evaluatedComment?: string | null;
  updatedOn?: string | number;
}

type AdfControlStatus = 'PENDING_EVALUATOR' | 'FINISHED';

/** The user's roles in a cycle. The root team manager leads all of its teams and is not evaluated. */
export interface AdfManagerRolesTO {
  rootTeamManager?: boolean;
  teamManager?: boolean;
}

/** Tells whether the user's own evaluation is still pending, and whether its result can be displayed. */
export interface AdfControlStatusTO {
  waitingResults?: boolean;
  showResults?: boolean;
}

interface AdfQuestionTO {
  title?: string;
  description?: string;
}

/** A step of the grading scale. The same value is displayed and sent as the answer. */
export type Grade = string | number;

export interface AdfQuestionTypeTO {
  id: number;
  adfQuestion?: AdfQuestionTO;
  answer?: Grade | null;
}

/** The questions of one evaluation and their grading scale. */
export interface AdfRevaluationTO {
  adfControl?: AdfControlTO;
  adfQuestionTypeList?: AdfQuestionTypeTO[];
  listScale?: Grade[];
}

export interface AdfAnswerTO {
  adfControlId: number;
  evaluatorComment: string;
  listQuestionTypeAnswer: { questionTypeId: number; answer?: Grade | null }[];
}

export interface AdfResultTO {
  value?: number;
  aDFControl?: AdfControlTO;
  listADFUsersAnswers?: { adfQuestion?: AdfQuestionTO; value?: Grade }[];
}

export const evaluationStatuses: StatusTable = {
  PENDING_EVALUATOR: { text: 'Pendente', color: 'warning' },
  FINISHED: { text: 'Realizada', color: 'success' },
};
