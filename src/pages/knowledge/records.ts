import type { FileTO, KeywordTO, UserTO, WorkGroupTO } from '../../shared/records';

/** A folder of the document library. */
export interface CmsFolderTO {
  id: number;
  name: string;
  description?: string;
  /** Address of its icon. */
  mimeTypeIcon?: string;
  workGroupTO?: Pick<WorkGroupTO, 'id' | 'name'>;
}

/** A document of the library. */
export interface CmsFileTO extends FileTO {
  id: number;
  sizeDescription?: string;
  lastUpdateUser?: UserTO;
  modifyDateString?: string;
  keywordsTO?: KeywordTO[];
}

/** Useful links that belong together. */
export interface LinkCategoryTO {
  name: string;
  linkTOs?: LinkTO[];
}

export interface LinkTO {
  title: string;
  shortDescription?: string;
  url: string;
}
