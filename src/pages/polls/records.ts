import type { CompanyTO, FileTO, KeywordTO, UserTO, WorkGroupTO } from '../../records/records';

export interface PollTO {
  id: number;
  /** The first two values mark a quiz. Every other value marks a survey. */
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
  /** True if the signed-in user has answered the poll. */
  answered?: boolean;
  finished?: boolean;
  /** True if users can see the results while the poll is still open. */
  showResults?: boolean;
  newEntity?: boolean;
  /** True if users earn points by answering the poll. */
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
  /** True if the user selects options, false if the user types the answer. */
  multipleChoice?: boolean;
  /** Despite its name, this is the minimum number of options that the user must select. */
  maxAnswers?: number;
  /** The options of a multiple-choice question, or all typed answers to a text question. */
  answers?: PollAnswerTO[];
}

export interface PollAnswerTO {
  id: number;
  text: string;
  /** The share of the votes in percent. */
  percent?: number;
  count?: number;
}

/** The signed-in user's result in a quiz. */
export interface QuizResultTO {
  /** Despite its name, this is the percentage of correct answers. */
  title: number;
  results?: { title: string; countPerson: number; myResult?: boolean }[];
}
