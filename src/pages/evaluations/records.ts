import type { UserTO } from '../../records/records';
import type { StatusTable } from '../../shared/status-badge';

/** A cycle: everybody who takes part in it is evaluated once. */
export interface AdfTO {
  id: number;
  title?: string;
  description?: string;
  publishDate?: string | number;
  expireDate?: string | number;
  expired?: boolean;
}

/** One person's evaluation in a cycle. The server answers with id 0 where there is none. */
export interface AdfControlTO {
  id: number;
  status?: AdfControlStatus;
  adf?: AdfTO;
  adfType?: { title?: string };
  evaluated?: UserTO;
  /** Rich text, as is the reply to it. */
  evaluatorComment?: string | null;
  evaluatedComment?: string | null;
  updatedOn?: string | number;
}

type AdfControlStatus = 'PENDING_EVALUATOR' | 'FINISHED';

/** What the user does in a cycle. Whoever heads all its teams is evaluated by nobody. */
export interface AdfManagerRolesTO {
  rootTeamManager?: boolean;
  teamManager?: boolean;
}

/** Of the user's own evaluation. */
export interface AdfControlStatusTO {
  waitingResults?: boolean;
  showResults?: boolean;
}

interface AdfQuestionTO {
  title?: string;
  description?: string;
}

/** A step of the scale: the answer, and what it is called. */
export type Grade = string | number;

export interface AdfQuestionTypeTO {
  id: number;
  adfQuestion?: AdfQuestionTO;
  answer?: Grade | null;
}

/** The questionnaire of one evaluation. */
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
