import { afterNextRender, Component, computed, inject, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { addIcons } from 'ionicons';
import { businessOutline } from 'ionicons/icons';
import type { Observable } from 'rxjs';
import { Navigation } from '../../navigation/navigation';
import { Busy } from '../../services/overlays/busy';
import { Messages } from '../../services/overlays/messages';
import { Tenant } from '../../services/tenant';
import { EmptyCard } from '../../shared/lists/empty-card';
import { SearchList } from '../../shared/lists/search-list';
import { SearchPicker } from '../../shared/people/search-picker';
import { ui } from '../../shared/ui';

addIcons({ businessOutline });

/** How the dialog searches, displays and creates entries of one kind, such as companies or job titles. */
export interface OrganisationPickerOptions<Row> {
  placeholder: string;
  findRows: (text: string) => Observable<Row[]>;
  getName: (row: Row) => string;
  /** Returns the text below the entry's name. */
  getSecondLine?: (row: Row) => string | undefined;
  /** Displayed if the search finds nothing. */
  notFoundText: string;
  /** Lets the user create an entry that the search has not found. */
  creation?: { buttonText: string; sendName: (name: string) => Observable<Row> };
  /**
   * Set if the user can't search yet, for example because no company is selected. The dialog displays this message and
   * closes.
   */
  errorMessage?: string;
}

/**
 * Dialog in which the user searches for a company, unit, department or job title. Returns the selected entry to the
 * profile form.
 */
@Component({
  selector: 'app-organisation-picker',
  imports: [ui, EmptyCard, SearchPicker, TranslatePipe],
  template: `
    <app-search-picker
      [list]="searchList"
      [placeholder]="options().placeholder"
      (closed)="navigation.close()"
    >
      @if (canUserCreateEntry()) {
        <ion-buttons slot="end">
          <ion-button strong color="primary" (click)="createEntryFromSearchText()">{{
            'Salvar' | translate
          }}</ion-button>
        </ion-buttons>
      }
      @if (searchList.rows().length) {
        <ion-list class="card">
          <ion-item *row="let row of searchList" button [detail]="false" (click)="navigation.close(row)">
            <ion-label class="ion-text-wrap">
              <h2>{{ options().getName(row) }}</h2>
              @if (options().getSecondLine?.(row); as detail) {
                <p>{{ detail }}</p>
              }
            </ion-label>
          </ion-item>
        </ion-list>
      } @else if (canUserCreateEntry()) {
        <ion-button
          class="offer ion-text-wrap"
          expand="block"
          fill="outline"
          (click)="createEntryFromSearchText()"
        >
          {{ options().creation?.buttonText ?? '' | translate }}
        </ion-button>
      } @else if (searchList.hasSearchFoundNothing() && searchList.query()) {
        <app-empty-card icon="business-outline" [heading]="options().notFoundText" />
      }
    </app-search-picker>
  `,
  styles: `
    :host {
      display: contents;
    }
    .offer {
      margin: var(--gap);
    }
  `,
})
export class OrganisationPicker<Row> {
  readonly options = input.required<OrganisationPickerOptions<Row>>();

  private readonly busy = inject(Busy);
  private readonly messages = inject(Messages);
  private readonly tenant = inject(Tenant);
  protected readonly navigation = inject(Navigation);

  protected readonly searchList = new SearchList((text) => this.options().findRows(text));
  /**
   * True if the user can create an entry with the search text as its name. After a failed search this is false, because
   * the entry may already exist.
   */
  protected readonly canUserCreateEntry = computed(
    () =>
      this.options().creation !== undefined &&
      this.tenant.configuration()?.community === true &&
      this.searchList.hasSearchFoundNothing() &&
      this.searchList.query().trim() !== '',
  );

  constructor() {
    afterNextRender(() => {
      const errorText = this.options().errorMessage;
      if (!errorText) return;
      void this.messages.presentToast(errorText, 'danger');
      void this.navigation.close();
    });
  }

  protected async createEntryFromSearchText(): Promise<void> {
    const creation = this.options().creation;
    if (!creation) return;
    const created = await this.busy.run(creation.sendName(this.searchList.query().trim()), 'Erro ao salvar');
    if (created.ok) await this.navigation.close(created.value);
  }
}
