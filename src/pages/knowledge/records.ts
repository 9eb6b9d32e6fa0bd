import type { CompanyTO, FileTO, KeywordTO, UserTO, WorkGroupTO } from '../../records/records';

/** A folder of the document library. */
export interface CmsFolderTO {
  id: number;
  name: string;
  description?: string;
  /** The address of the folder's icon. */
  mimeTypeIcon?: string;
  workGroupTO?: Pick<WorkGroupTO, 'id' | 'name'>;
}

/** A document in the library. */
export interface CmsFileTO extends FileTO {
  id: number;
  sizeDescription?: string;
  lastUpdateUser?: UserTO;
  modifyDateString?: string;
  keywordsTO?: KeywordTO[];
}

export interface LinkCategoryTO {
  name: string;
  linkTOs?: LinkTO[];
}

export interface LinkTO {
  title: string;
  shortDescription?: string;
  url: string;
}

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
  /** True for the home page of the wiki. Each language may have its own home page. */
  homeWiki?: boolean;
  /** True if only managers can edit the page. */
  lockedWiki?: boolean;
  externalLocation?: string;
}

/** A language in which wiki pages are written. */
export interface LocaleGroupTO {
  name: string;
  /** The language code, such as "pt-BR". Missing if the entry stands for all languages. */
  description?: string;
}
