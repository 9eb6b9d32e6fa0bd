import { Component, inject, signal } from '@angular/core';
import { form, FormField, FormRoot } from '@angular/forms/signals';
import { TranslatePipe } from '@ngx-translate/core';
import { addIcons } from 'ionicons';
import { link } from 'ionicons/icons';
import { map, timeout } from 'rxjs';
import { Navigation } from '../../../navigation/navigation';
import { Busy } from '../../../services/overlays/busy';
import { Api } from '../../../services/server/api';
import { FieldDefaults } from '../../../shared/form/field-defaults';
import { DialogHeader } from '../../../shared/headers/dialog-header';
import { ui } from '../../../shared/ui';
import type { NuvraLinkTO } from '../records';

addIcons({ link });

const LINK_PREVIEW_TIMEOUT_MS = 5_000;

/** A dialog in which the user enters a link. Returns the server's preview of the linked page. */
@Component({
  selector: 'page-nuvra-parse-link',
  imports: [ui, DialogHeader, FieldDefaults, FormField, FormRoot, TranslatePipe],
  templateUrl: './nuvra-parse-link.html',
  styleUrl: './nuvra-parse-link.scss',
})
export class NuvraParseLinkPage {
  private readonly api = inject(Api);
  private readonly busy = inject(Busy);
  private readonly navigation = inject(Navigation);

  protected readonly form = form(signal({ link: '' }));
  /** The preview of the entered link. Undefined if the server could not read the linked page. */
  protected readonly nuvraLink = signal<NuvraLinkTO | undefined>(undefined);

  /** Loads the preview of the entered link. */
  protected async parseLink(): Promise<void> {
    const preview = this.api.get<NuvraLinkTO | null>('/nuvra/parseLink', this.form().value()).pipe(
      timeout(LINK_PREVIEW_TIMEOUT_MS),
      map((link) => {
        // If the server could not read the linked page, it returns the text "undefined" as the title.
        if (typeof link?.title !== 'string' || link.title === 'undefined') throw new Error('No preview');
        return link;
      }),
    );
    // Removes the previous preview. Otherwise, its picture could stay if both pictures have the same path.
    this.nuvraLink.set(undefined);
    const outcome = await this.busy.run(preview, 'Não foi possível obter informações do link');
    this.nuvraLink.set(outcome.ok ? outcome.value : undefined);
  }

  protected dismiss(link?: NuvraLinkTO): void {
    void this.navigation.close(link);
  }
}
