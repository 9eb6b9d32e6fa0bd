import Type from 'typebox';
import type { CmsFileTO, CmsFolderTO } from '../../../src/pages/knowledge/records.ts';
import { DAY } from '../../clock.ts';
import { type Feature, HttpError } from '../../feature.ts';
import { ById } from '../../schemas.ts';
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

/** The company's documents in their folders. Only its members can see the folders of a work group. */
export class Documents {
  readonly folders: Folder[] = [];
  readonly files: Document[] = [];
  private readonly world: World;
  /** Documents are generated when they are first opened, and then keep their address. */
  private readonly stored = new Map<Document, { url: string; size: number; type: string }>();

  constructor(world: World) {
    this.world = world;
    this.add(library, 0);
  }

  folder(id: number, user: Person): Folder {
    const folder = this.folders.find((folder) => folder.id === id);
    if (!folder || !this.isOpen(folder, user)) throw new HttpError(404, 'A pasta não existe mais');
    return folder;
  }

  isOpen({ groupId }: Folder, person: Person): boolean {
    return this.world.company.isMember(person, groupId);
  }

  visibleTo(user: Person): Document[] {
    const open = new Set(this.folders.filter((folder) => this.isOpen(folder, user)).map(({ id }) => id));
    return this.files.filter(({ folderId }) => open.has(folderId));
  }

  folderTO({ id, name, description, groupId }: Folder): CmsFolderTO {
    const { company } = this.world;
    return {
      id,
      name,
      description,
      mimeTypeIcon: company.toAbsoluteUrl('/media/icons/folder.svg'),
      workGroupTO: company.toGroupTO(groupId),
    };
  }

  fileTO(file: Document): CmsFileTO {
    const { company, files } = this.world;
    let stored = this.stored.get(file);
    if (!stored) {
      const { type, content } = file.make();
      const { url } = files.keep({ name: file.name, type, content });
      this.stored.set(file, (stored = { url, size: content.length, type }));
    }
    const author = company.findPerson(file.by);
    return {
      id: file.id,
      name: file.name,
      description: file.description,
      mimeType: stored.type,
      mimeTypeIcon: company.toAbsoluteUrl(`/media/icons/${icons[file.name.split('.').at(-1) ?? '']}.svg`),
      sizeDescription: `${(stored.size / 1024).toFixed(1).replace('.', ',')} kB`,
      lastUpdateUser: author && company.toUserTO(author),
      modifyDateString: new Date(Date.now() - file.days * DAY).toISOString(),
      keywordsTO: company.findKeywordsByName(file.keywords),
      secureS3Url: stored.url,
    };
  }

  private add(folders: readonly SeedFolder[], parentId: number, inherited?: number): void {
    for (const { name, description, group, folders: children = [], files = [] } of folders) {
      const id = this.folders.length + 1;
      const groupId = group ? this.world.company.findGroupByName(group)?.id : inherited;
      this.folders.push({ id, parentId, name, description, groupId });
      for (const file of files) this.files.push({ ...file, id: this.files.length + 1, folderId: id });
      this.add(children, id, groupId);
    }
  }
}

const InFolder = Type.Object({ idFolder: Type.Integer({ minimum: 0 }) });

export const feature: Feature = {
  calls: (api, world) => {
    const documents = world.get(Documents);

    api.get('/document/listFolder', { schema: { querystring: InFolder } }, ({ user, query }) => {
      if (query.idFolder) documents.folder(query.idFolder, user);
      return documents.folders
        .filter((folder) => folder.parentId === query.idFolder && documents.isOpen(folder, user))
        .map((folder) => documents.folderTO(folder));
    });

    api.get('/document/listFile', { schema: { querystring: InFolder } }, ({ user, query }) => {
      const { id } = documents.folder(query.idFolder, user);
      return documents.files.filter(({ folderId }) => folderId === id).map((file) => documents.fileTO(file));
    });

    api.get('/document/get/:id', { schema: { params: ById } }, ({ user, params }) => {
      const file = documents.visibleTo(user).find(({ id }) => id === params.id);
      if (!file) throw new HttpError(404, 'O documento não existe mais');
      return documents.fileTO(file);
    });

    api.get('/document/folder/group/:id', { schema: { params: ById } }, ({ user, params }) =>
      documents.folders
        .filter((folder) => folder.groupId === params.id && documents.isOpen(folder, user))
        .map(({ id }) => ({ folderId: id })),
    );

    api.get('/document/:id', { schema: { params: ById } }, ({ user, params }) =>
      documents.folderTO(documents.folder(params.id, user)),
    );
  },

  pods: [
    {
      group: 'Conhecimento',
      place: 2,
      podType: 'cms',
      podTypeForMobile: 'Cms',
      title: 'Documentos',
      icon: 'fa-folder-open',
    },
  ],

  search: {
    cms: (user, world) =>
      world
        .get(Documents)
        .visibleTo(user)
        .map(({ id, name }) => ({ resourceType: 'cms', id, title: name })),
  },

  taggedContents: {
    cms: (user, world) => {
      const documents = world.get(Documents);
      return documents.visibleTo(user).map((file) => ({
        // The result opens the folder that contains the document.
        id: file.folderId,
        title: file.name,
        resourceType: 'entity.ContentFile',
        keywords: documents.fileTO(file).keywordsTO,
      }));
    },
  },
};
