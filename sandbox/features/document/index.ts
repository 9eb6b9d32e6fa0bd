import Type from 'typebox';
import type { CmsFileTO, CmsFolderTO } from '../../../src/pages/knowledge/records.ts';
import { DAY_MS } from '../../clock.ts';
import { type Feature, HttpError } from '../../feature.ts';
import { IdParams } from '../../schemas.ts';
import type { Person } from '../../seed/people.ts';
import type { World } from '../../world.ts';
import { library, type SeedFile, type SeedFolder } from './library.ts';

interface Folder extends Pick<SeedFolder, 'name' | 'description'> {
  id: number;
  parentId: number;
  groupId?: number;
}

interface Document extends SeedFile {
  id: number;
  folderId: number;
}

const icons: Record<string, string> = { pdf: 'pdf', docx: 'document', xlsx: 'sheet' };

/** Stores the company's documents and folders. Only the members of a work group can see its folders. */
export class DocumentStore {
  readonly folders: Folder[] = [];
  readonly files: Document[] = [];
  private readonly world: World;
  /** Documents are generated when they are first opened, and then keep their address. */
  private readonly generatedFiles = new Map<Document, { url: string; size: number; type: string }>();

  constructor(world: World) {
    this.world = world;
    this.addFolders(library, 0);
  }

  getFolder(id: number, user: Person): Folder {
    const folder = this.folders.find((folder) => folder.id === id);
    if (!folder || !this.canOpenFolder(folder, user)) throw new HttpError(404, 'A pasta não existe mais');
    return folder;
  }

  canOpenFolder({ groupId }: Folder, person: Person): boolean {
    return this.world.company.isGroupMember(person, groupId);
  }

  listDocumentsVisibleTo(user: Person): Document[] {
    const open = new Set(
      this.folders.filter((folder) => this.canOpenFolder(folder, user)).map(({ id }) => id),
    );
    return this.files.filter(({ folderId }) => open.has(folderId));
  }

  toFolderTO({ id, name, description, groupId }: Folder): CmsFolderTO {
    const { company } = this.world;
    return {
      id,
      name,
      description,
      mimeTypeIcon: company.toAbsoluteUrl('/media/icons/folder.svg'),
      workGroupTO: company.toGroupTO(groupId),
    };
  }

  toFileTO(file: Document): CmsFileTO {
    const { company, files } = this.world;
    let stored = this.generatedFiles.get(file);
    if (!stored) {
      const { type, content } = file.generate();
      const { url } = files.storeFile({ name: file.name, type, content });
      this.generatedFiles.set(file, (stored = { url, size: content.length, type }));
    }
    const author = company.findPerson(file.changedById);
    return {
      id: file.id,
      name: file.name,
      description: file.description,
      mimeType: stored.type,
      mimeTypeIcon: company.toAbsoluteUrl(`/media/icons/${icons[file.name.split('.').at(-1) ?? '']}.svg`),
      sizeDescription: `${(stored.size / 1024).toFixed(1).replace('.', ',')} kB`,
      lastUpdateUser: author && company.toUserTO(author),
      modifyDateString: new Date(Date.now() - file.changedDaysAgo * DAY_MS).toISOString(),
      keywordsTO: company.findKeywordsByName(file.keywords),
      secureS3Url: stored.url,
    };
  }

  private addFolders(folders: readonly SeedFolder[], parentId: number, inheritedGroupId?: number): void {
    for (const { name, description, group, folders: children = [], files = [] } of folders) {
      const id = this.folders.length + 1;
      const groupId = group ? this.world.company.findGroupByName(group)?.id : inheritedGroupId;
      this.folders.push({ id, parentId, name, description, groupId });
      for (const file of files) this.files.push({ ...file, id: this.files.length + 1, folderId: id });
      this.addFolders(children, id, groupId);
    }
  }
}

const FolderQuery = Type.Object({ idFolder: Type.Integer({ minimum: 0 }) });

export const feature: Feature = {
  calls: (api, world) => {
    const documents = world.get(DocumentStore);

    api.get('/document/listFolder', { schema: { querystring: FolderQuery } }, ({ user, query }) => {
      if (query.idFolder) documents.getFolder(query.idFolder, user);
      return documents.folders
        .filter((folder) => folder.parentId === query.idFolder && documents.canOpenFolder(folder, user))
        .map((folder) => documents.toFolderTO(folder));
    });

    api.get('/document/listFile', { schema: { querystring: FolderQuery } }, ({ user, query }) => {
      const { id } = documents.getFolder(query.idFolder, user);
      return documents.files
        .filter(({ folderId }) => folderId === id)
        .map((file) => documents.toFileTO(file));
    });

    api.get('/document/get/:id', { schema: { params: IdParams } }, ({ user, params }) => {
      const file = documents.listDocumentsVisibleTo(user).find(({ id }) => id === params.id);
      if (!file) throw new HttpError(404, 'O documento não existe mais');
      return documents.toFileTO(file);
    });

    api.get('/document/folder/group/:id', { schema: { params: IdParams } }, ({ user, params }) =>
      documents.folders
        .filter((folder) => folder.groupId === params.id && documents.canOpenFolder(folder, user))
        .map(({ id }) => ({ folderId: id })),
    );

    api.get('/document/:id', { schema: { params: IdParams } }, ({ user, params }) =>
      documents.toFolderTO(documents.getFolder(params.id, user)),
    );
  },

  pods: [
    {
      group: 'Conhecimento',
      position: 2,
      podType: 'cms',
      podTypeForMobile: 'Cms',
      title: 'Documentos',
      icon: 'fa-folder-open',
    },
  ],

  search: {
    cms: (user, world) =>
      world
        .get(DocumentStore)
        .listDocumentsVisibleTo(user)
        .map(({ id, name }) => ({ resourceType: 'cms', id, title: name })),
  },

  taggedContents: {
    cms: (user, world) => {
      const documents = world.get(DocumentStore);
      return documents.listDocumentsVisibleTo(user).map((file) => ({
        // A search result opens the folder that contains the document.
        id: file.folderId,
        title: file.name,
        resourceType: 'entity.ContentFile',
        keywords: documents.toFileTO(file).keywordsTO,
      }));
    },
  },
};
