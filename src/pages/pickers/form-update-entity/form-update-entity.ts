import { Component, computed, ElementRef, inject, input, linkedSignal, signal } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { addIcons } from 'ionicons';
import { search } from 'ionicons/icons';
import { Navigation } from '../../../navigation/navigation';
import type { TargetAudienceTO } from '../../../records/records';
import { Api } from '../../../services/api';
import { Messages } from '../../../services/messages';
import { holdDialog } from '../../../shared/form/hold-dialog';
import { DialogHeader } from '../../../shared/headers/dialog-header';
import { EmptyCard } from '../../../shared/lists/empty-card';
import { LoadFailed } from '../../../shared/lists/load-failed';
import { LoadingSpinner } from '../../../shared/lists/loading-spinner';
import { SEARCH_PAUSE, SearchRequests } from '../../../shared/lists/search-requests';
import { ui } from '../../../shared/ui';

addIcons({ search });

interface Entry {
  audience: TargetAudienceTO;
  checked: boolean;
}

const key = ({ id, type }: TargetAudienceTO) => `${id}-${type}`;

/**
 * Dialog in which an author selects the audience of a publication. Returns the selected entries, or nothing if the
 * author cancels.
 */
@Component({
  selector: 'page-form-update-entity',
  imports: [ui, DialogHeader, EmptyCard, LoadFailed, LoadingSpinner, TranslatePipe],
  templateUrl: './form-update-entity.html',
  styleUrl: './form-update-entity.scss',
})
export class FormUpdateEntityPage {
  readonly wrapperList = input<readonly TargetAudienceTO[]>([]);

  protected readonly navigation = inject(Navigation);
  private readonly api = inject(Api);
  private readonly messages = inject(Messages);

  protected readonly pause = SEARCH_PAUSE;
  protected readonly entries = linkedSignal<readonly Entry[]>(() =>
    this.wrapperList().map((audience) => ({ audience, checked: true })),
  );
  private readonly ticked = computed(() => this.entries().filter(({ checked }) => checked));

  protected readonly foundNone = signal(false);
  protected readonly requests = new SearchRequests<TargetAudienceTO[]>((results) => {
    this.foundNone.set(!results.length);
    const listedKeys = new Set(this.entries().map(({ audience }) => key(audience)));
    const newAudiences = results.filter((audience) => !listedKeys.has(key(audience)));
    this.entries.update((entries) => [
      ...entries,
      ...newAudiences.map((audience) => ({ audience, checked: false })),
    ]);
  });

  constructor() {
    const joinKeys = (audiences: readonly TargetAudienceTO[]) => audiences.map(key).join();
    holdDialog(inject<ElementRef<HTMLElement>>(ElementRef).nativeElement, () => {
      const isChanged =
        joinKeys(this.ticked().map(({ audience }) => audience)) !== joinKeys(this.wrapperList());
      if (isChanged) void this.messages.presentToast('Toque em Cancelar para sair sem salvar', 'info');
      return isChanged;
    });
  }

  /** Starts a search. The selected entries stay in the list, and the results replace all others. */
  protected onInput(text: string): void {
    this.foundNone.set(false);
    if (!text.trim()) {
      this.requests.cancel();
      return;
    }
    this.entries.set(this.ticked());
    this.requests.search(this.api.getList<TargetAudienceTO>('/system/listWrapperEntities', { text }));
  }

  protected tick(changed: Entry, checked: boolean): void {
    this.entries.update((entries) =>
      entries.map((entry) => (entry === changed ? { ...entry, checked } : entry)),
    );
  }

  protected finish(): void {
    void this.navigation.close(this.ticked().map(({ audience }) => audience));
  }
}
