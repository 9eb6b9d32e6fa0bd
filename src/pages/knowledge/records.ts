import type { CompanyTO, FileTO, KeywordTO, UserTO, WorkGroupTO } from '../../records/records';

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

/** A wiki page. */
export interface WikiTO {
  id: number;
  title?: string;
  description?: string;
  /** Rich text. */
  content?: string;
  headlinePicture?: FileTO;
  storagePictures?: FileTO[];
  keywords?: KeywordTO[];
  sponsors?: CompanyTO[];
  attachmentFiles?: FileTO[];
  creator?: UserTO;
  lastUpdatedOnString?: string;
  /** Where the wiki begins, for one language or for all. */
  homeWiki?: boolean;
  /** Only managers edit it. */
  lockedWiki?: boolean;
  externalLocation?: string;
}

/** A language that wiki pages are written in. */
export interface LocaleGroupTO {
  name: string;
  /** Its code, such as "pt-BR"; missing on the entry that stands for all languages. */
  description?: string;
}
