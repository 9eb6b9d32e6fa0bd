import type { CompanyTO, FileTO, KeywordTO, UserTO, WorkGroupTO } from '../../records/records';

export interface PollTO {
  id: number;
  /** Any value but these marks a survey. A content quiz belongs to the conference and is answered there. */
  type?: 'QUIZ' | 'CONFERENCE_TYPE_QUIZ' | (string & {});
  preTitle?: string;
  title?: string;
  /** Rich text. */
  description?: string;
  headlineImageTOMedium?: string;
  creator?: UserTO;
  publishDateString?: string;
  /** How many there are. */
  comments?: number;
  voteCount?: number;
  /** By the signed-in user. */
  answered?: boolean;
  finished?: boolean;
  /** The results so far may be seen while the poll is open. */
  showResults?: boolean;
  newEntity?: boolean;
  /** Answering earns points in a running campaign. */
  hasValidRankCampaign?: boolean;
  workGroupEntity?: boolean;
  workGroupTO?: WorkGroupTO;
  keywordsTO?: KeywordTO[];
  sponsors?: CompanyTO[];
  attachmentFiles?: FileTO[];
  questions?: PollQuestionTO[];
}

export interface PollQuestionTO {
  id: number;
  title: string;
  /** Else the answer is typed. */
  multipleChoice?: boolean;
  /** Above 1: at least so many options have to be ticked. */
  maxAnswers?: number;
  /** The options; in the results also what people have typed. */
  answers?: PollAnswerTO[];
}

export interface PollAnswerTO {
  id: number;
  text: string;
  /** Share of the votes, as the server words it. */
  percent?: number;
  count?: number;
}

/** How the signed-in user did in a quiz. */
export interface QuizResultTO {
  /** Right answers in percent. */
  title: number;
  results?: { title: string; countPerson: number; myResult?: boolean }[];
}
