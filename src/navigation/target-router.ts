import { inject, Service } from '@angular/core';
import { ExternalBrowser } from '../platform/browser';
import type { PushAdditionalData } from '../platform/push';
import { parseRecordId } from '../records/parse-id';
import type { SearchResultTO } from '../records/records';
import { Navigation } from './navigation';
import type { PageName, Params } from './page-registry';

interface ContentPage {
  page: PageName;
  /**
   * True for the first page of a menu entry. It replaces the app's root page instead of opening above the current page.
   */
  root?: true;
  /** The page's input for the content's id. Undefined for pages that need no id. */
  id?: 'id' | 'idChat';
  /** The page's input for the id of the content's parent, such as the blog of a blog post. */
  parent?: string;
}

/** The page for each kind of content that notifications, links and search results can open. */
const pagesByContentKind = {
  adf: { page: 'AdfDetail', id: 'id' },
  adfResult: { page: 'AdfUserResult', id: 'id' },
  blog: { page: 'BlogDetail', id: 'id' },
  blogPost: { page: 'BlogPostDetail', id: 'id', parent: 'blogId' },
  chat: { page: 'MessageDetailPage', id: 'idChat' },
  chatList: { page: 'Message', root: true },
  contactUs: { page: 'ContactUsDetail', id: 'id' },
  contactUsList: { page: 'Contactus' },
  event: { page: 'EventsDetailPage', id: 'id' },
  file: { page: 'CmsFileDetail', id: 'id' },
  folder: { page: 'CmsDetail', id: 'id' },
  hrBenefits: { page: 'ErpBenefits', root: true },
  hrProfile: { page: 'ErpUserProfileRequests', root: true },
  hrRequests: { page: 'ErpRequests', root: true },
  job: { page: 'JobOpportunityDetailPage', id: 'id', parent: 'blogId' },
  jobList: { page: 'JobOpportunity' },
  news: { page: 'NewsDetail', id: 'id' },
  nuvra: { page: 'NuvraDetail', id: 'id' },
  paycheck: { page: 'Paycheck' },
  photoBook: { page: 'PhotoBookDetail', id: 'id' },
  podcast: { page: 'PodcastDetail', id: 'id' },
  poll: { page: 'PollDetail', id: 'id' },
  task: { page: 'TaskDetailPage', id: 'id' },
  timeCard: { page: 'TimeCard', root: true },
  user: { page: 'DirectoryDetail', id: 'id' },
  vacations: { page: 'Vacations', root: true },
  video: { page: 'VideoDetail', id: 'id' },
  wiki: { page: 'WikiDetailPage', id: 'id' },
  wikiList: { page: 'WikiListPage', root: true },
} satisfies Record<string, ContentPage>;

export type ContentKind = keyof typeof pagesByContentKind;

interface OpenOptions {
  parentId?: unknown;
  /** Further inputs of the page, such as the record that it displays. */
  params?: Params;
  /** True if the user has tapped a notification. The new page then covers the tabs of the current page. */
  isFromNotification?: boolean;
}

/** The kind of content that an internal link opens, by the first part of its path: "/noticia/12". */
const kindsByLinkName = new Map<string, ContentKind>([
  ['noticia', 'news'],
  ['wiki', 'wiki'],
  ['video', 'video'],
  ['pesquisa', 'poll'],
  ['nuvra', 'nuvra'],
  ['adf', 'adf'],
  ['ouvidoria', 'contactUsList'],
  ['oportunidades', 'jobList'],
  ['ponto', 'timeCard'],
  ['contracheques', 'paycheck'],
]);

/** The kind of content that a link in rich text opens, by its address in the web version: "#/noticia/12/detalhe". */
const kindsByWebAddress: [part: string, kind: ContentKind][] = [
  ['wiki/', 'wiki'],
  ['noticia/', 'news'],
  ['pesquisa/', 'poll'],
  ['video/', 'video'],
  ['photoBook/', 'photoBook'],
];

/** The kind of content that a push notification opens, by its `entityType`. */
const kindsByPushType = new Map<string, ContentKind>([
  ['nuvra', 'nuvra'],
  ['news', 'news'],
  ['video', 'video'],
  ['event', 'event'],
  ['poll', 'poll'],
  ['message', 'chat'],
  ['photoBook', 'photoBook'],
  ['photobookPicture', 'photoBook'],
  ['content', 'folder'],
  ['wiki', 'wiki'],
  ['service', 'task'],
  ['blog', 'blog'],
  ['blogPost', 'blogPost'],
  ['paycheck', 'paycheck'],
  ['contactUs', 'contactUs'],
  ['jobOpportunity', 'job'],
  ['erpUsersCnh', 'hrProfile'],
  ['erpUsersCtps', 'hrProfile'],
  ['erpUsersDadosPessoais', 'hrProfile'],
  ['erpUsersDependentes', 'hrProfile'],
  ['erpUsersEndereco', 'hrProfile'],
  ['erpUsersRg', 'hrProfile'],
  ['erpUsersTituloEleitor', 'hrProfile'],
  ['erpRequestCracha', 'hrRequests'],
  ['erpRequestPlanoDeSaude', 'hrBenefits'],
  ['erpRequestPlanoOdontologico', 'hrBenefits'],
  ['erpRequestPlanoDeSaudeDependente', 'hrBenefits'],
  ['erpRequestPlanoOdontologicoDependente', 'hrBenefits'],
  ['erpRequestSeguroVida', 'hrBenefits'],
  ['erpRequestAuxilioMaterialEscolar', 'hrBenefits'],
  ['erpRequestAuxilioMensalidadeEscolar', 'hrBenefits'],
  ['timeCard', 'timeCard'],
  ['batidaAlteracao', 'timeCard'],
  ['gradeHorario', 'timeCard'],
  ['erpUsersFerias', 'vacations'],
]);

export const findContentKindOfPushNotification = (entityType = ''): ContentKind | undefined =>
  kindsByPushType.get(entityType);

/**
 * The kind of content that a notification opens, by a word in its `resourceType`. The first word in this list that
 * matches counts.
 */
const kindsByTypeWord: [word: string, kind: ContentKind][] = [
  ['Nuvra', 'nuvra'],
  ['News', 'news'],
  ['Video', 'video'],
  ['Poll', 'poll'],
  ['PhotoBook', 'photoBook'],
  ['Podcast', 'podcast'],
  ['ChatPost', 'chat'],
  ['ContactUs', 'contactUs'],
  ['Paycheck', 'paycheck'],
  ['ADFControl', 'adfResult'],
  ['Service', 'task'],
  ['Message', 'chatList'],
  ['ErpUsersFerias', 'vacations'],
  ['ErpUsers', 'hrProfile'],
  ['ErpRequestCracha', 'hrRequests'],
  ['ErpRequest', 'hrBenefits'],
  ['TimeCardAbono', 'timeCard'],
  ['TimeCardBatidaAlteracao', 'timeCard'],
  ['TimeCardGradeHorarioSolicitacoes', 'timeCard'],
  ['Event', 'event'],
];

/**
 * Finds the kind of content that a notification is about: the first word of `kindsByTypeWord` that `resourceType`
 * contains. Each `resourceType` has a prefix, such as "entity.NewsItem", so a word at its very start doesn't count.
 */
export function findContentKindOfNotification(resourceType = ''): ContentKind | undefined {
  return kindsByTypeWord.find(([word]) => resourceType.indexOf(word) > 0)?.[1];
}

/**
 * The kind of content that a search result opens, by its `resourceType`. Some pages receive the whole search result
 * instead of its id, in the input that is named here.
 */
const kindsByResultType = new Map<string, [kind: ContentKind, parameter?: string]>([
  ['nuvra', ['nuvra', 'selectedNuvra']],
  ['news', ['news', 'selectedNews']],
  ['video', ['video', 'selectedVideoDetail']],
  ['cms', ['file', 'cmsFile']],
  ['poll', ['poll']],
  ['agenda', ['event', 'selectedEvent']],
  ['event', ['event', 'selectedEvent']],
  ['wiki', ['wiki', 'selectedWiki']],
  ['blogpost', ['blogPost']],
]);

/** Opens the page for any content that a notification, link or search result refers to. */
@Service()
export class TargetRouter {
  private readonly navigation = inject(Navigation);
  private readonly browser = inject(ExternalBrowser);

  /** Returns false if nothing was opened, for example because the id is not a whole number. */
  async openContent(kind: ContentKind, id?: unknown, options: OpenOptions = {}): Promise<boolean> {
    const target: ContentPage = pagesByContentKind[kind];
    const params: Params = {};
    if (target.id) {
      const contentId = parseRecordId(id);
      if (contentId === undefined) {
        console.error(`No id to open: ${kind} ${String(id)}`);
        return false;
      }
      params[target.id] = contentId;
    }
    if (target.parent) params[target.parent] = parseRecordId(options.parentId);
    Object.assign(params, options.params);
    await this.navigation.closeSideMenuAndPopovers();
    if (target.root)
      return (await this.navigation.closeAllDialogs()) && this.navigation.setRoot(target.page, params);
    return options.isFromNotification
      ? this.navigation.pushAboveTabs(target.page, params)
      : this.navigation.push(target.page, params);
  }

  /** Opens the page of a push notification. Returns false for unknown types. */
  async navByPush({ entityType, entityId, parentId }: PushAdditionalData, params?: Params): Promise<boolean> {
    const kind = findContentKindOfPushNotification(entityType);
    if (!kind) return false;
    // A single picture has no page, so its album opens.
    const id = entityType === 'photobookPicture' ? parentId : entityId;
    return this.openContent(kind, id, { parentId, params, isFromNotification: true });
  }

  /** Opens the page of a search result. Returns false for unknown types. */
  async openSearchResult(result: SearchResultTO): Promise<boolean> {
    const [kind, parameter] = kindsByResultType.get(result.resourceType) ?? [];
    if (!kind) return false;
    return parameter
      ? this.navigation.push(pagesByContentKind[kind].page, { [parameter]: result })
      : this.openContent(kind, result.id);
  }

  /** Opens the link of a post: a page of the app, or an external address in the browser. */
  async openLink({ internal, url = '' }: { internal?: boolean; url?: string }): Promise<boolean> {
    if (!internal) return this.browser.open(url);
    const [, name, id] = url.split('/');
    const kind = kindsByLinkName.get(name);
    if (kind) return this.openContent(kind, id);
    console.log(`Mapear navegação NuvraLink para: ${url}`);
    return false;
  }

  /**
   * Opens a link in a text. Links to the company's web version open the same page in this app, all other links open in
   * the browser.
   */
  openRichTextLink(address: string): Promise<boolean> {
    const [part, kind] = kindsByWebAddress.find(([part]) => address.includes(`#/${part}`)) ?? [];
    if (part && kind) return this.openContent(kind, address.split(`#/${part}`)[1].split('/detalhe')[0]);
    if (address.includes('#/wikiList')) return this.openContent('wikiList');
    return this.browser.open(address);
  }
}
