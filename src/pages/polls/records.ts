import type { CompanyTO, FileTO, KeywordTO, UserTO, WorkGroupTO } from '../../records/records';

export interface PollTO {
  id: number;
  /** Any value except these two means a survey. The content quiz of a conference can't be answered in this pod. */
  type?: 'QUIZ' | 'CONFERENCE_TYPE_QUIZ' | (string & {});
  preTitle?: string;
  title?: string;
  /** Rich text, as HTML. */
  description?: string;
  headlineImageTOMedium?: string;
  creator?: UserTO;
  publishDateString?: string;
  /** The number of comments. */
  comments?: number;
  voteCount?: number;
  /** The signed-in user has answered the poll. */
  answered?: boolean;
  finished?: boolean;
  /** Users may see the partial results while the poll is open. */
  showResults?: boolean;
  newEntity?: boolean;
  /** Users earn points in a ranking campaign by answering. */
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
  /** If false, the user types the answer. */
  multipleChoice?: boolean;
  /** Despite its name, this is the minimum number of options that the user must select. */
  maxAnswers?: number;
  /** The options to select. For a text question, the answers that users have typed: only results contain them. */
  answers?: PollAnswerTO[];
}

export interface PollAnswerTO {
  id: number;
  text: string;
  /** Share of the votes, from 0 to 100. */
  percent?: number;
  count?: number;
}

/** The signed-in user's result in a quiz. */
export interface QuizResultTO {
  /** Percentage of correct answers. */
  title: number;
  results?: { title: string; countPerson: number; myResult?: boolean }[];
}
