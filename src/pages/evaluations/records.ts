import type { UserTO } from '../../records/records';
import type { StatusTable } from '../../shared/status-badge';

/** A cycle of evaluations. Each participant is evaluated once per cycle. */
export interface AdfTO {
  id: number;
  title?: string;
  description?: string;
  publishDate?: string | number;
  expireDate?: string | number;
  expired?: boolean;
}

/** The evaluation of one person. The id is 0 if the person has no evaluation in the cycle. */
export interface AdfControlTO {
  id: number;
  status?: AdfControlStatus;
  adf?: AdfTO;
  adfType?: { title?: string };
  evaluated?: UserTO;
  /** The evaluator's comment, as rich text. `evaluatedComment` is the evaluated person's reply. */
  evaluatorComment?: string | null;
  evaluatedComment?: string | null;
  updatedOn?: string | number;
}

type AdfControlStatus = 'PENDING_EVALUATOR' | 'FINISHED';

/** The user's roles in an evaluation cycle. The manager of the root team leads all other teams and is not evaluated. */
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

/** A grade that the evaluator can select. The same value is displayed and sent to the server. */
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
