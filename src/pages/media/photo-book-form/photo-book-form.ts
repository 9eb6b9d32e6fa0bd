import { Component, inject, input, type OnInit, signal } from '@angular/core';
import { form, maxLength } from '@angular/forms/signals';
import { TranslatePipe } from '@ngx-translate/core';
import { Api, path } from '../../../services/api';
import { Messages } from '../../../services/messages';
import { FormDialog, formDialog } from '../../../shared/form/form-dialog';
import { formUi } from '../../../shared/form/form-ui';
import { requireText } from '../../../shared/form/require-text';
import { ui } from '../../../shared/ui';
import type { PhotoBookTO } from '../records';

const NO_TITLE = 'Por favor, indique um nome válido';

/** Creates an album, or changes what is said about one. Closes with the album as it was saved. */
@Component({
  selector: 'page-photo-book-form',
  imports: [ui, formUi, TranslatePipe],
  providers: [formDialog],
  template: `
    <app-form-header heading="Criar Álbum" [form]="form" (save)="save()" />
    <ion-content>
      <ion-list-header>{{ 'Informações' | translate }}</ion-list-header>
      <section class="card fields">
        <ion-input class="required" [formField]="form.title" label="Título" />
        <ion-input class="required" [formField]="form.location" label="Local" />
        <ion-textarea [formField]="form.description" label="Descrição" [rows]="5" />
      </section>
      <ion-list-header>{{ 'Inclusão de Fotos' | translate }}</ion-list-header>
      <p>{{ 'Após salvar os dados iniciais do album, você poderá enviar as fotos' | translate }}.</p>
    </ion-content>
  `,
  styles: `
    p {
      margin: 0;
      padding: 0 20px 24px;
      color: var(--muted);
    }
  `,
})
export class PhotoBookFormPage implements OnInit {
  /** Of the album to edit. */
  readonly photobookId = input<number>();

  private readonly api = inject(Api);
  private readonly dialog = inject(FormDialog);
  private readonly messages = inject(Messages);

  private readonly album = signal({ title: '', location: '', description: '' });
  protected readonly form = form(this.album, (fields) => {
    requireText(fields.title, { message: NO_TITLE });
    maxLength(fields.title, 500, { message: NO_TITLE });
    requireText(fields.location, { message: 'Por favor, indique um local válido' });
  });

  ngOnInit(): void {
    const id = this.photobookId();
    if (id) void this.load(id);
  }

  protected async save(): Promise<void> {
    if (!this.dialog.check(this.form)) return;
    const id = this.photobookId();
    const request = this.api.post<PhotoBookTO>('/photoBook/', { ...(id && { id }), ...this.album() });
    const isSaved = await this.dialog.send(request, 'Erro ao salvar', { result: (album) => album });
    if (isSaved && !id)
      void this.messages.presentToast('Álbum criado, você já pode adicionar as fotos.', 'success');
  }

  private async load(id: number): Promise<void> {
    const album = await this.dialog.load(this.api.get<PhotoBookTO>(path`/photoBook/${id}`));
    if (!album) return;
    const { title = '', location = '', description = '' } = album;
    this.album.set({ title, location, description });
  }
}
