import { Component, computed, inject, linkedSignal, signal } from '@angular/core';
import { rxResource } from '@angular/core/rxjs-interop';
import { TranslatePipe } from '@ngx-translate/core';
import { addIcons } from 'ionicons';
import { bookOutline, createOutline, ellipsisVertical, globeOutline, homeOutline } from 'ionicons/icons';
import { catchError, map, NEVER, startWith } from 'rxjs';
import { Navigation } from '../../../navigation/navigation';
import { Account } from '../../../services/account';
import { Choices } from '../../../services/overlays/choices';
import { Api } from '../../../services/server/api';
import { retryUntilAcceptedOrRejected } from '../../../services/server/request-retries';
import { ActionMenu, type MenuAction } from '../../../shared/headers/action-menu';
import { FooterPodsBar } from '../../../shared/headers/footer-pods-bar';
import { scrollPageToTop } from '../../../shared/headers/scroll-page-to-top';
import { EmptyCard } from '../../../shared/lists/empty-card';
import { ListContent } from '../../../shared/lists/list-content';
import { PagedList } from '../../../shared/lists/paged-list';
import { SEARCH_DELAY_AFTER_TYPING_MS } from '../../../shared/lists/search-requests';
import { toPlainText } from '../../../shared/text/safe-html';
import { ui } from '../../../shared/ui';
import type { LocaleGroupTO, WikiTO } from '../records';

addIcons({ bookOutline, createOutline, ellipsisVertical, globeOutline, homeOutline });

const allLanguages: LocaleGroupTO = { name: 'Todos os idiomas' };

/** Descriptions of older wiki pages contain HTML tags. The list displays plain text, so the tags are removed. */
const removeHtmlFromDescription = (page: WikiTO): WikiTO => ({
  ...page,
  description: toPlainText(page.description ?? ''),
});

/**
 * Returns the language code for a request. The option "Todos os idiomas" (all languages) has no code: for this option,
 * the server expects the text "null".
 */
const toLanguageCodeForRequest = ({ description }: LocaleGroupTO) => description ?? 'null';

/** The wiki pages in the user's language, or in another language that the user selects. */
@Component({
  selector: 'page-wiki-list',
  imports: [ui, ActionMenu, EmptyCard, FooterPodsBar, ListContent, TranslatePipe],
  templateUrl: './wiki-list.html',
  styleUrl: './wiki-list.scss',
})
export class WikiListPage {
  private readonly account = inject(Account);
  private readonly api = inject(Api);
  private readonly choices = inject(Choices);
  private readonly navigation = inject(Navigation);

  protected readonly searchDebounceMs = SEARCH_DELAY_AFTER_TYPING_MS;
  protected readonly searchText = signal('');
  private readonly searchQuery = computed(() => (this.searchText().trim() ? this.searchText() : ''));

  private readonly locales = rxResource({
    stream: () => {
      const request = this.api.getList<LocaleGroupTO>('/group/list/locale');
      // If the languages can't be loaded, the list shows the wiki pages in all languages.
      return request.pipe(
        catchError(() =>
          request.pipe(retryUntilAcceptedOrRejected<LocaleGroupTO[] | null>(null), startWith(null)),
        ),
      );
    },
  });
  /** The languages that the user can select. Undefined until the languages have loaded. */
  private readonly listLocales = computed(() =>
    this.locales.hasValue() ? [allLanguages, ...(this.locales.value() ?? [])] : undefined,
  );
  private readonly preferredLanguageCode = computed(() =>
    this.account.loggedUser()?.preferredLocale?.slice(0, 2).toLowerCase(),
  );
  /** The selected language, initially the user's preferred language. Undefined until the languages have loaded. */
  protected readonly selectedLocale = linkedSignal(() => {
    const preferred = this.preferredLanguageCode();
    const locales = this.listLocales();
    return (
      locales?.find(
        ({ description }) => description && description.slice(0, 2).toLowerCase() === preferred,
      ) ?? locales?.[0]
    );
  });
  private readonly homePage = rxResource({
    params: () => this.selectedLocale(),
    stream: ({ params: locale }) =>
      this.api
        .get<WikiTO | null>('/wiki/home/list', { language: toLanguageCodeForRequest(locale) })
        .pipe(retryUntilAcceptedOrRejected()),
  });

  protected readonly pages = new PagedList<WikiTO>(20, (first, pagesize) => {
    const [locale, text] = [this.selectedLocale(), this.searchQuery()];
    // Keeps the loading indicator visible until the languages have loaded.
    if (!locale) return NEVER;
    return this.api
      .getList<WikiTO>('/wiki/list', { first, pagesize, text, localeName: toLanguageCodeForRequest(locale) })
      .pipe(map((pages) => pages.map(removeHtmlFromDescription)));
  });

  protected openWikiPage(selectedWiki: WikiTO): void {
    void this.navigation.push('WikiDetailPage', { selectedWiki });
  }

  protected readonly wikiListMenuActions = computed<MenuAction[]>(() => {
    const selectedWiki = (this.homePage.hasValue() && this.homePage.value()) || undefined;
    const hasHome = !!selectedWiki?.homeWiki && !!this.selectedLocale()?.description;
    const homeAction: MenuAction = {
      text: 'Ir para Wiki Home',
      icon: 'home-outline',
      run: () => this.navigation.setRoot('WikiDetailPage', { selectedWiki }),
    };
    const languageAction: MenuAction = {
      text: 'Selecionar Idioma',
      icon: 'globe-outline',
      run: (menu) => this.chooseWikiLanguage(menu),
    };
    return [
      ...(this.listLocales() ? [languageAction] : []),
      ...(hasHome ? [homeAction] : []),
      { text: 'Criar Wiki', icon: 'create-outline', run: () => this.navigation.openModal('WikiFormPage') },
    ];
  });

  private async chooseWikiLanguage(menu: Element): Promise<void> {
    const locales = this.listLocales() ?? [];
    const current = this.selectedLocale();
    const locale = await this.choices.letUserChooseWithRadioButtons(
      locales.map((value) => ({ text: value.name, value })),
      'Selecionar Idioma',
      { current, missing: 'Selecione um Idioma' },
    );
    if (!locale) return;
    scrollPageToTop(menu);
    if (locale !== current) return this.selectedLocale.set(locale);
    this.pages.reload();
    this.homePage.reload();
  }
}
