import { Component, inject, input } from '@angular/core';
import { maxLength } from '@angular/forms/signals';
import { TranslatePipe } from '@ngx-translate/core';
import { Messages } from '../../../services/overlays/messages';
import { Api, path } from '../../../services/server/api';
import { FormDialog, formDialog } from '../../../shared/form/form-dialog';
import { formUi } from '../../../shared/form/form-ui';
import { requireText } from '../../../shared/form/rules/require-text';
import { DescriptionField } from '../../../shared/form/text-editor/description-field';
import { keepHtmlIfTextUnchanged, toEditableText } from '../../../shared/text/safe-html';
import { ui } from '../../../shared/ui';
import type { PhotoBookTO } from '../records';

const INVALID_ALBUM_TITLE_TEXT = 'Por favor, indique um nome válido';

/** The form for creating or editing a photo album. Returns the saved album to the page that opened the form. */
@Component({
  selector: 'page-photo-book-form',
  imports: [ui, formUi, DescriptionField, TranslatePipe],
  providers: [formDialog],
  template: `
    <app-form-header heading="Criar Álbum" [save]="save" />
    <ion-content>
      <ion-list-header>{{ 'Informações' | translate }}</ion-list-header>
      <section class="card fields">
        <ion-input class="required" [formField]="form.title" label="Título" spellcheck />
        <ion-input class="required" [formField]="form.location" label="Local" />
        <app-description-field [field]="form.description" />
      </section>
      <ion-list-header>{{ 'Inclusão de Fotos' | translate }}</ion-list-header>
      <p>{{ 'Após salvar os dados iniciais do album, você poderá enviar as fotos' | translate }}.</p>
    </ion-content>
  `,
  styles: `
    p {
      margin: 0;
      padding: 0 16px 24px;
      color: var(--muted);
    }
  `,
})
export class PhotoBookFormPage {
  /** The id of the album to edit. If it is missing or 0, the form creates a new album. */
  readonly photobookId = input<number>();

  private readonly api = inject(Api);
  private readonly dialog = inject(FormDialog);
  private readonly messages = inject(Messages);

  protected readonly form = this.dialog.createForm({
    value: { title: '', location: '', description: '' },
    rules: (fields) => {
      requireText(fields.title, { message: INVALID_ALBUM_TITLE_TEXT });
      maxLength(fields.title, 500, { message: INVALID_ALBUM_TITLE_TEXT });
      requireText(fields.location, { message: 'Por favor, indique um local válido' });
    },
    record: {
      id: () => this.photobookId(),
      load: (id) => this.api.get<PhotoBookTO>(path`/photoBook/${id}`),
      read: ({ title = '', location = '', description = '' }) => ({
        title,
        location,
        description: toEditableText(description),
      }),
    },
    send: (album, stored) =>
      this.api.post<PhotoBookTO>('/photoBook/', {
        ...(stored && { id: stored.id }),
        ...album,
        description: keepHtmlIfTextUnchanged(album.description, stored?.description),
      }),
    duplicateCheck: () => this.api.getList('/photoBook/list', { first: 0, pagesize: 10 }),
  });

  protected readonly save = async (): Promise<void> => {
    const saved = await this.dialog.saveWithoutClosing();
    if (!saved) return;
    await this.dialog.close(saved.answer);
    if (!this.photobookId())
      void this.messages.presentToast('Álbum criado, você já pode adicionar as fotos.', 'success');
  };
}
