import { afterNextRender, Component, computed, inject, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { addIcons } from 'ionicons';
import { businessOutline } from 'ionicons/icons';
import type { Observable } from 'rxjs';
import { Navigation } from '../../navigation/navigation';
import { Busy } from '../../services/busy';
import { Messages } from '../../services/messages';
import { Tenant } from '../../services/tenant';
import { EmptyCard } from '../../shared/lists/empty-card';
import { SearchList } from '../../shared/lists/search-list';
import { SearchPicker } from '../../shared/people/search-picker';
import { ui } from '../../shared/ui';

addIcons({ businessOutline });

/** How the picker searches, displays and creates entries of one kind, such as companies or job titles. */
export interface Organisation<Row> {
  placeholder: string;
  find: (text: string) => Observable<Row[]>;
  name: (row: Row) => string;
  /** Returns the second line of a row. */
  detail?: (row: Row) => string | undefined;
  /** Displayed if the search finds nothing. */
  none: string;
  /** Lets the users of a community create a missing entry. `offer` is the text of the button. */
  create?: { offer: string; send: (name: string) => Observable<Row> };
  /** Why a search is impossible, such as a missing company. The picker displays this message and closes. */
  problem?: string;
}

/**
 * Dialog that searches for companies, units, departments or job titles. Returns the selected one to the profile form.
 */
@Component({
  selector: 'app-organisation-picker',
  imports: [ui, EmptyCard, SearchPicker, TranslatePipe],
  template: `
    <app-search-picker [list]="list" [placeholder]="kind().placeholder" (closed)="navigation.close()">
      @if (canCreate()) {
        <ion-buttons slot="end">
          <ion-button strong color="primary" (click)="create()">{{ 'Salvar' | translate }}</ion-button>
        </ion-buttons>
      }
      @if (list.rows().length) {
        <ion-list class="card">
          <ion-item *row="let row of list" button [detail]="false" (click)="navigation.close(row)">
            <ion-label class="ion-text-wrap">
              <h2>{{ kind().name(row) }}</h2>
              @if (kind().detail?.(row); as detail) {
                <p>{{ detail }}</p>
              }
            </ion-label>
          </ion-item>
        </ion-list>
      } @else if (canCreate()) {
        <ion-button class="offer ion-text-wrap" expand="block" fill="outline" (click)="create()">
          {{ kind().create?.offer ?? '' | translate }}
        </ion-button>
      } @else if (list.foundNone() && list.query()) {
        <app-empty-card icon="business-outline" [heading]="kind().none" />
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
  readonly kind = input.required<Organisation<Row>>();

  private readonly busy = inject(Busy);
  private readonly messages = inject(Messages);
  private readonly tenant = inject(Tenant);
  protected readonly navigation = inject(Navigation);

  protected readonly list = new SearchList((text) => this.kind().find(text));
  /** True only after a successful search without results: after a failed search, the entry may exist. */
  protected readonly canCreate = computed(
    () =>
      this.kind().create !== undefined &&
      this.tenant.configuration()?.community === true &&
      this.list.foundNone() &&
      this.list.query().trim() !== '',
  );

  constructor() {
    afterNextRender(() => {
      const errorText = this.kind().problem;
      if (!errorText) return;
      void this.messages.presentToast(errorText, 'danger');
      void this.navigation.close();
    });
  }

  protected async create(): Promise<void> {
    const creation = this.kind().create;
    if (!creation) return;
    const created = await this.busy.run(creation.send(this.list.query().trim()), 'Erro ao salvar');
    if (created.ok) await this.navigation.close(created.value);
  }
}
