import { Component, inject, input } from '@angular/core';
import { required } from '@angular/forms/signals';
import { TranslatePipe } from '@ngx-translate/core';
import { addIcons } from 'ionicons';
import { lockClosed, star } from 'ionicons/icons';
import { catchError, switchMap, throwError } from 'rxjs';
import { Navigation } from '../../../navigation/navigation';
import type { CompanyTO, FileTO, KeywordTO } from '../../../records/records';
import { Messages } from '../../../services/overlays/messages';
import { Permissions } from '../../../services/permissions';
import { Api, path } from '../../../services/server/api';
import { errorMessageOr, isRequestTooLargeError, LocalError } from '../../../services/server/server-errors';
import { FileField, putMainPictureFirst } from '../../../shared/files/file-field';
import { FormDialog, formDialog } from '../../../shared/form/form-dialog';
import { formUi } from '../../../shared/form/form-ui';
import { KeywordField } from '../../../shared/form/keyword-field';
import { requireText } from '../../../shared/form/rules/require-text';
import { RichTextField } from '../../../shared/form/text-editor/rich-text-field';
import { ToggleField } from '../../../shared/form/toggle-field';
import { toPlainText } from '../../../shared/text/safe-html';
import { ui } from '../../../shared/ui';
import type { WikiTO } from '../records';

addIcons({ lockClosed, star });

const WIKI_PAGE_SAVE_ERROR_TEXT = 'Wiki nao criada';

/** The form for a wiki page. All users can create wiki pages, and edit the pages that no manager has locked. */
@Component({
  selector: 'page-wiki-form',
  imports: [ui, formUi, FileField, KeywordField, RichTextField, ToggleField, TranslatePipe],
  providers: [formDialog],
  templateUrl: './wiki-form.html',
})
export class WikiFormPage {
  /** The id of the page to edit. If it is missing or 0, the form creates a new page. */
  readonly id = input<number>();

  private readonly api = inject(Api);
  private readonly dialog = inject(FormDialog);
  private readonly messages = inject(Messages);
  private readonly navigation = inject(Navigation);

  /** Only managers can lock a wiki page or make it the home page. */
  protected readonly manager = inject(Permissions).hasPermission('MANAGER_WIKI');

  protected readonly form = this.dialog.createForm({
    value: {
      title: '',
      description: '',
      content: '',
      sponsorsTO: [] as readonly CompanyTO[],
      keywords: [] as readonly KeywordTO[],
      homeWiki: true,
      lockedWiki: true,
      externalLocation: '',
      storagePictures: [] as readonly FileTO[],
    },
    rules: (fields) => {
      requireText(fields.title, { message: 'Preencha o título', longest: 100 });
      requireText(fields.description, { message: 'Preencha o campo da Descrição', longest: 500 });
      required(fields.content, { message: 'Preencha o texto da página' });
    },
    record: {
      id: () => this.id(),
      load: (id) => this.api.get<WikiTO>(path`/wiki/${id}`),
      read: ({ headlinePicture: headline, ...page }) => ({
        title: page.title ?? '',
        description: toPlainText(page.description ?? ''),
        content: page.content ?? '',
        sponsorsTO: page.sponsors ?? [],
        keywords: page.keywords ?? [],
        homeWiki: page.homeWiki ?? false,
        lockedWiki: page.lockedWiki ?? false,
        externalLocation: page.externalLocation ?? '',
        // The server recognises a stored headline picture by its name, not by its address.
        storagePictures: putMainPictureFirst(
          page.storagePictures,
          headline && { ...headline, path: headline.name },
        ),
      }),
    },
    send: (page, stored) => {
      // Until the user's permission has loaded, the switch "Página Inicial" (home page) is hidden but on. Saving now
      // would replace the home page of the wiki.
      if (this.manager() === undefined)
        return throwError(() => new LocalError('Erro de conexão. Cheque sua rede'));
      const body = { id: stored?.id ?? null, ...page, sponsors: page.sponsorsTO.map(({ id }) => id) };
      return this.api.withoutRefresh.post<unknown>('/wiki/exist', body).pipe(
        // This request only checks the title. If the request fails, the wiki page has certainly not been saved.
        catchError((error: unknown) =>
          throwError(() =>
            isRequestTooLargeError(error) ? error : new LocalError(WIKI_PAGE_SAVE_ERROR_TEXT),
          ),
        ),
        switchMap((exists) =>
          exists === true
            ? throwError(() => new LocalError('Já existe uma página com esse título'))
            : this.api.send('POST', '/wiki/', body),
        ),
      );
    },
    duplicateCheck: ({ title }) =>
      this.api.getList('/wiki/list', { first: 0, pagesize: 20, text: title, localeName: 'null' }),
    failureMessage: errorMessageOr(WIKI_PAGE_SAVE_ERROR_TEXT),
  });

  protected readonly save = async (): Promise<void> => {
    if (!(await this.dialog.save())) return;
    await this.navigation.setRoot('WikiListPage');
    // The new page may be far down in the list, so a message confirms that it is published.
    void this.messages.presentToast('Publicada', 'success');
  };
}
