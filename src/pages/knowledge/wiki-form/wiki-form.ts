import { Component, inject, input, type OnInit, signal } from '@angular/core';
import { form, required } from '@angular/forms/signals';
import { TranslatePipe } from '@ngx-translate/core';
import dayjs from 'dayjs';
import { addIcons } from 'ionicons';
import { lockClosed, lockOpen, star } from 'ionicons/icons';
import { map, switchMap, throwError } from 'rxjs';
import { Navigation } from '../../../app/navigation';
import { Api, path } from '../../../services/api';
import { Rights } from '../../../services/rights';
import { FileField, withHeadline } from '../../../shared/file-field/file-field';
import { FormDialog, formDialog } from '../../../shared/form/form-dialog';
import { formUi } from '../../../shared/form/form-ui';
import { KeywordField } from '../../../shared/form/keyword-field';
import { RichTextField } from '../../../shared/form/rich-text-field';
import { requireText } from '../../../shared/form/require-text';
import type { CompanyTO, FileTO, KeywordTO } from '../../../shared/records';
import { typedText } from '../../../shared/safe-html';
import { ui } from '../../../shared/ui';
import { wholeId } from '../../../shared/whole-id';
import type { WikiTO } from '../records';

addIcons({ lockClosed, lockOpen, star });

class PageExists extends Error {}

/** Writes a wiki page, or changes one. */
@Component({
  selector: 'page-wiki-form',
  imports: [ui, formUi, FileField, KeywordField, RichTextField, TranslatePipe],
  providers: [formDialog],
  templateUrl: './wiki-form.html',
})
export class WikiFormPage implements OnInit {
  /** The page to edit; none or 0 for a new one. */
  readonly id = input<number>();

  private readonly api = inject(Api);
  private readonly dialog = inject(FormDialog);
  private readonly navigation = inject(Navigation);

  /** Only managers decide where the wiki begins and who edits it. */
  protected readonly manager = inject(Rights).has('MANAGER_WIKI');

  private readonly openedAt = dayjs();
  private readonly wiki = signal({
    title: '',
    description: '',
    content: '',
    sponsorsTO: [] as readonly CompanyTO[],
    keywords: [] as readonly KeywordTO[],
    homeWiki: true,
    lockedWiki: true,
    externalLocation: '',
    storagePictures: [] as readonly FileTO[],
  });
  protected readonly form = form(this.wiki, (fields) => {
    requireText(fields.title, { message: 'Preencha o título', longest: 100 });
    requireText(fields.description, { message: 'Preencha o campo da Descrição', longest: 500 });
    required(fields.content, { message: 'Preencha o texto da página' });
  });

  constructor() {
    this.dialog.keep(this.wiki, () => `wiki ${this.pageId() ?? ''}`);
  }

  ngOnInit(): void {
    if (this.pageId()) void this.load();
  }

  protected async save(): Promise<void> {
    if (!this.dialog.check(this.form)) return;
    const { title, description, content, sponsorsTO, ...others } = this.wiki();
    const sponsors = sponsorsTO.map(({ id }) => id);
    const body = { id: this.pageId() ?? null, title, description, content, sponsors, sponsorsTO, ...others };
    const request = this.api
      .post<unknown>('/wiki/exist', body)
      .pipe(
        switchMap((exists) =>
          exists === true ? throwError(() => new PageExists()) : this.api.send('POST', '/wiki/', body),
        ),
      );
    const isSaved = await this.dialog.send(
      request,
      (error) => (error instanceof PageExists ? 'Já existe uma página com esse título' : 'Wiki nao criada'),
      this.pageId() ? {} : { isThere: () => this.hasArrived(title) },
    );
    if (isSaved) await this.navigation.setRoot('WikiListPage');
  }

  /** The server would say that the page exists already, but not that it is this one. */
  private hasArrived(title: string) {
    return this.api
      .get<WikiTO[] | null>('/wiki/list', { first: 0, pagesize: 20, text: title, localeName: 'null' })
      .pipe(
        map((pages) =>
          (pages ?? []).some(
            (page) => page.title === title.trim() && !dayjs(page.lastUpdatedOnString).isBefore(this.openedAt),
          ),
        ),
      );
  }

  private pageId(): number | undefined {
    return wholeId(this.id()) || undefined;
  }

  private async load(): Promise<void> {
    const loaded = await this.dialog.load(this.api.get<WikiTO>(path`/wiki/${this.pageId() ?? 0}`), [
      'title',
      'description',
      'content',
    ]);
    if (!loaded) return;
    const { headlinePicture: headline } = loaded;
    this.wiki.set({
      title: loaded.title ?? '',
      description: typedText(loaded.description ?? ''),
      content: loaded.content ?? '',
      sponsorsTO: loaded.sponsors ?? [],
      keywords: loaded.keywords ?? [],
      homeWiki: loaded.homeWiki ?? false,
      lockedWiki: loaded.lockedWiki ?? false,
      externalLocation: loaded.externalLocation ?? '',
      // The server knows the headline picture again by its name.
      storagePictures: withHeadline(loaded.storagePictures, headline && { ...headline, path: headline.name }),
    });
  }
}
