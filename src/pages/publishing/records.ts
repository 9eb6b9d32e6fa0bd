import type { CompanyTO, FileTO, KeywordTO, UserTO, WorkGroupTO } from '../../shared/records';

/** An article of the company's news, or of a work group's. */
export interface NewsTO {
  id: number;
  preTitle?: string;
  title?: string;
  /** Rich text. */
  description?: string;
  headlineImageTOMedium?: string;
  listStoragePictures?: FileTO[];
  attachedDocs?: FileTO[];
  keywordsTO?: KeywordTO[];
  sponsors?: CompanyTO[];
  creator?: UserTO;
  publishDateString?: string;
  numberOfViews?: number;
  /** How many there are. */
  comments?: number;
  newEntity?: boolean;
  /** The signed-in user has read it. */
  read?: boolean;
  workGroupEntity?: boolean;
  workGroupTO?: WorkGroupTO;
}
