/*
 * Serves the company's wiki: reading, searching, saving and deleting pages, which live in one
 * in-memory list. The store builds that list from the seed pages and turns their `[[Title]]` marks
 * into links. The endpoints look pages up through the store, which throws an HTTP error if a page
 * is gone or locked for the user, so the checks run before anything changes. Answers pass through
 * one conversion that adds absolute addresses, documents and author data. Search, tagged contents
 * and notices read the same list and thus reflect every saved change.
 */
import Type from 'typebox';
import type { LocaleGroupTO, WikiTO } from '../../../src/pages/knowledge/records.ts';
import type { FileTO, KeywordTO } from '../../../src/records/records.ts';
import { DAY_MS } from '../../clock.ts';
import { getNextId, omitEmptyList } from '../../content-store.ts';
import { type Feature, HttpError } from '../../feature.ts';
import { getPage, Id, IdParams, Keyword, Nullable, PageQuery, StoredFile } from '../../schemas.ts';
import { type Person, toLowerCaseWithoutAccents } from '../../seed/people.ts';
import type { World } from '../../world.ts';
import { DocumentStore } from '../document/index.ts';
import { pages, type SeedPage } from './seed.ts';

/**
 * A page as the server keeps it. The fields taken from the seed keep their form, while the others
 * are resolved or filled with defaults, so that seeded and saved pages look alike.
 */
interface WikiPage extends Pick<SeedPage, 'title' | 'description' | 'content' | 'language' | 'files'> {
  id: number;
  /**
   * The person who saved the page last, since each save sets it anew.
   */
  authorId: number;
  updatedOn: number;
  isHome: boolean;
  isLocked: boolean;
  headline?: FileTO;
  /**
   * The pictures other than the headline, which is kept separately.
   */
  pictures: FileTO[];
  keywords: KeywordTO[];
  sponsors: number[];
  externalLocation: string;
}

const locales: LocaleGroupTO[] = [
  { name: 'Português', description: 'pt-BR' },
  { name: 'English', description: 'en-US' },
  { name: 'Español', description: 'es-ES' },
];

/** The pages of the company's wiki. */
export class WikiPageStore {
  readonly all: WikiPage[];
  private readonly world: World;

  constructor(world: World) {
    this.world = world;
    // The ids of all pages must be known before any content is converted, because a page can link
    // to one further down. "Horário de trabalho e ponto" is third in the list, so `[[Horário de
    // trabalho e ponto]]` in the first page becomes a link to `#/wiki/3/detalhe`. The title must
    // match exactly.
    const ids = new Map(pages.map(({ title }, i) => [title, i + 1]));
    // The id repeats the calculation of the map above. Both must change together, or links would
    // open the wrong pages.
    this.all = pages.map(
      ({ by, days, home, locked, keywords = [], picture, slides = [], content, ...rest }, i) => ({
        ...rest,
        id: i + 1,
        content: content.replace(
          /\[\[(.*?)\]\]/g,
          (_, title: string) => `<a class="wikipage" href="#/wiki/${ids.get(title)}/detalhe">${title}</a>`,
        ),
        authorId: by,
        updatedOn: Date.now() - days * DAY_MS,
        isHome: home ?? false,
        isLocked: locked ?? false,
        headline: picture
          ? { name: picture.split('/').at(-1), path: picture, secureS3Url: picture }
          : undefined,
        pictures: slides.map((slide) => ({ ...slide, name: slide.path.split('/').at(-1) })),
        keywords: world.company.findKeywordsByName(keywords),
        sponsors: [],
        externalLocation: '',
      }),
    );
  }

  /**
   * Never returns undefined: an unknown id ends the request with status 404, so callers can use
   * the result directly.
   */
  getWikiPage(id: number): WikiPage {
    const page = this.all.find((page) => page.id === id);
    if (!page) throw new HttpError(404, 'Esta página não existe mais');
    return page;
  }

  /** Only managers can edit locked pages. */
  getEditablePage(id: number, user: Person): WikiPage {
    // Looks the page up first, so a missing page gives 404 even to people who couldn't edit it.
    const page = this.getWikiPage(id);
    if (page.isLocked && !this.canManageWiki(user))
      throw new HttpError(403, 'A edição desta página está bloqueada');
    return page;
  }

  canManageWiki(user: Person): boolean {
    return this.world.company.hasPermission(user, 'MANAGER_WIKI');
  }

  /**
   * Ids and names are resolved at the time of the request, so the result follows changes to
   * companies and documents.
   */
  toWikiTO(wiki: WikiPage): WikiTO {
    const { company } = this.world;
    const documents = this.world.get(DocumentStore);
    // Seeded slides have only a `path`, while other files may have only `secureS3Url`. The
    // fallback gives both kinds a path before the addresses are made absolute.
    const fileTO = (file: FileTO) =>
      company.toFileWithAbsoluteUrls({ ...file, path: file.path ?? file.secureS3Url });
    return {
      id: wiki.id,
      title: wiki.title,
      description: wiki.description,
      content: wiki.content,
      headlinePicture: wiki.headline && fileTO(wiki.headline),
      storagePictures: wiki.pictures.map(fileTO),
      keywords: omitEmptyList(wiki.keywords),
      sponsors: omitEmptyList(company.toCompanyTOs().filter(({ id }) => wiki.sponsors.includes(id))),
      attachmentFiles: omitEmptyList(
        documents.files
          .filter(({ name }) => wiki.files?.includes(name))
          .map((file) => documents.toFileTO(file)),
      ),
      creator: company.toAuthorTO(wiki.authorId),
      lastUpdatedOnString: new Date(wiki.updatedOn).toISOString(),
      homeWiki: wiki.isHome,
      lockedWiki: wiki.isLocked,
      externalLocation: wiki.externalLocation,
    };
  }
}

/**
 * Used for saving and for the check of the title. An `id` of null stands for a page that doesn't
 * exist yet.
 */
const SavedPageBody = Type.Object({
  id: Type.Union([Id, Type.Null()]),
  title: Type.String({ minLength: 1, maxLength: 100 }),
  description: Type.String({ minLength: 1, maxLength: 500 }),
  content: Type.String({ minLength: 1 }),
  sponsors: Type.Array(Id),
  keywords: Type.Array(Keyword),
  homeWiki: Type.Boolean(),
  lockedWiki: Type.Boolean(),
  externalLocation: Nullable(Type.String()),
  storagePictures: Type.Array(StoredFile),
});
const ListQuery = Type.Object({
  ...PageQuery('first', 'pagesize'),
  text: Type.Optional(Type.String()),
  localeName: Type.Optional(Type.String()),
});
const LanguageQuery = Type.Object({ language: Type.Optional(Type.String()) });

/** The app sends the text "null" to get the pages of all languages. */
const hasLanguage =
  (code = 'null') =>
  ({ language }: WikiPage) =>
    code === 'null' || language === code;

export const feature: Feature = {
  calls: (api, world) => {
    const wikis = world.get(WikiPageStore);

    api.get('/group/list/locale', () => locales);

    // The language comes from the query or else from the user's preference. If neither is set, the
    // first home page of any language is taken. If the language has no home page, the answer is
    // null instead of an error.
    api.get('/wiki/home/list', { schema: { querystring: LanguageQuery } }, ({ user, query }, reply) => {
      const code = query.language ?? user.preferredLocale;
      const home = wikis.all.find((page) => page.isHome && hasLanguage(code)(page));
      return home ? wikis.toWikiTO(home) : reply.send(null);
    });

    api.get('/wiki/list', { schema: { querystring: ListQuery } }, ({ query }) => {
      // Without a text this is an empty string, which every page includes, so the whole list is
      // returned.
      const wanted = toLowerCaseWithoutAccents(query.text?.trim() ?? '');
      const found = wikis.all
        .filter(hasLanguage(query.localeName))
        .filter(({ title, description }) =>
          toLowerCaseWithoutAccents(`${title} ${description}`).includes(wanted),
        )
        .sort((one, other) => one.title.localeCompare(other.title, 'pt'));
      // Cutting out the requested part must come last, as it depends on the filtered and sorted
      // list. Only the pages in that part are converted.
      return getPage(found, query).map((found) => wikis.toWikiTO(found));
    });

    api.get('/wiki/:id', { schema: { params: IdParams } }, ({ params }) =>
      wikis.toWikiTO(wikis.getWikiPage(params.id)),
    );

    api.delete('/wiki/:id', { schema: { params: IdParams } }, ({ user, params }) => {
      // `getEditablePage` throws for missing and locked pages before `splice` runs. The index is
      // therefore never -1, which would remove the last page.
      wikis.all.splice(wikis.all.indexOf(wikis.getEditablePage(params.id, user)), 1);
      return {};
    });

    // Tells whether another page has this title, ignoring case, accents and surrounding spaces: "
    // ferias " equals "Férias". The page's own id is skipped, so saving it under an unchanged
    // title causes no conflict.
    api.post('/wiki/exist', { schema: { body: SavedPageBody } }, ({ body }) =>
      wikis.all.some(
        ({ id, title }) =>
          id !== body.id && toLowerCaseWithoutAccents(title) === toLowerCaseWithoutAccents(body.title.trim()),
      ),
    );

    // Creates a page or replaces a known one as a whole. Values that the body lacks or that the
    // user may not set come from the known page.
    api.post('/wiki/', { schema: { body: SavedPageBody } }, ({ user, body }) => {
      const isManager = wikis.canManageWiki(user);
      // Throws before anything is changed if the page is missing or if it is locked and the user
      // can't manage the wiki.
      const known = body.id === null ? undefined : wikis.getEditablePage(body.id, user);
      // The first picture marked as headline wins. The list of other pictures leaves out all
      // marked ones.
      const headline = body.storagePictures.find((picture) => picture.pictureHeadline);
      // An existing page keeps its id, language and files, as the body has no fields for the
      // latter two. A new page takes the user's language, or Portuguese if there is none.
      const saved: WikiPage = {
        id: known?.id ?? getNextId(wikis.all),
        title: body.title.trim(),
        description: body.description,
        content: body.content,
        language: known?.language ?? (user.preferredLocale as WikiPage['language'] | undefined) ?? 'pt-BR',
        files: known?.files,
        authorId: user.id,
        updatedOn: Date.now(),
        // Only managers can see the two switches of the form, but the app always sends both. So the server ignores the
        // switches of other users.
        isHome: isManager ? body.homeWiki : (known?.isHome ?? false),
        isLocked: isManager ? body.lockedWiki : (known?.isLocked ?? false),
        headline: headline && { ...headline, path: headline.secureS3Url, pictureHeadline: undefined },
        pictures: body.storagePictures.filter((picture) => !picture.pictureHeadline),
        keywords: world.company.findKeywordsById(body.keywords),
        sponsors: body.sponsors,
        externalLocation: body.externalLocation ?? '',
      };
      // Each language has only one home page.
      if (saved.isHome)
        for (const other of wikis.all) if (other.language === saved.language) other.isHome = false;
      // Runs after the loop that clears `isHome`. If the new record were already in the list, the
      // loop would clear its flag too. Replacing the old record in place also keeps the page's
      // position.
      if (known) wikis.all.splice(wikis.all.indexOf(known), 1, saved);
      else wikis.all.push(saved);
      return {};
    });
  },

  pods: [
    {
      group: 'Conhecimento',
      position: 1,
      podType: 'wiki',
      podTypeForMobile: 'Wiki',
      title: 'Manual da Empresa',
      icon: 'fa-book',
    },
  ],

  search: {
    // The user is ignored, so everybody finds every page. Matching the text isn't done here: the
    // whole list is returned.
    wiki: (_user, world) =>
      world.get(WikiPageStore).all.map(({ id, title, description }) => ({
        resourceType: 'wiki',
        id,
        title,
        preTitle: description,
      })),
  },

  taggedContents: {
    // Uses another `resourceType` than the search above, so the two values can't be swapped. The
    // keywords are included here.
    wiki: (_user, world) =>
      world.get(WikiPageStore).all.map(({ id, title, description, keywords }) => ({
        id,
        title,
        preTitle: description,
        resourceType: 'entity.WikiPage',
        keywords,
      })),
  },

  notices: {
    wiki: { hasRecord: (id, _person, world) => world.get(WikiPageStore).all.some((page) => page.id === id) },
  },
};
