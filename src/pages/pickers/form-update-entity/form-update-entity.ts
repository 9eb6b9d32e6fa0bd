import { Component, computed, ElementRef, inject, input, linkedSignal, signal } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { addIcons } from 'ionicons';
import { search } from 'ionicons/icons';
import { Navigation } from '../../../navigation/navigation';
import type { TargetAudienceTO } from '../../../records/records';
import { Messages } from '../../../services/overlays/messages';
import { Api } from '../../../services/server/api';
import { preventDialogClosing } from '../../../shared/form/prevent-dialog-closing';
import { DialogHeader } from '../../../shared/headers/dialog-header';
import { EmptyCard } from '../../../shared/lists/empty-card';
import { LoadFailed } from '../../../shared/lists/load-failed';
import { LoadingSpinner } from '../../../shared/lists/loading-spinner';
import { SEARCH_DELAY_AFTER_TYPING_MS, SearchRequests } from '../../../shared/lists/search-requests';
import { ui } from '../../../shared/ui';

addIcons({ search });

interface AudienceEntry {
  audience: TargetAudienceTO;
  checked: boolean;
}

const getAudienceKey = ({ id, type }: TargetAudienceTO) => `${id}-${type}`;

/**
 * A dialog in which an author selects the audience of a publication. Returns the selected entries, or nothing if the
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

  protected readonly searchDebounceMs = SEARCH_DELAY_AFTER_TYPING_MS;
  protected readonly audienceEntries = linkedSignal<readonly AudienceEntry[]>(() =>
    this.wrapperList().map((audience) => ({ audience, checked: true })),
  );
  private readonly selectedAudienceEntries = computed(() =>
    this.audienceEntries().filter(({ checked }) => checked),
  );

  protected readonly hasSearchFoundNothing = signal(false);
  protected readonly searchRequests = new SearchRequests<TargetAudienceTO[]>((results) => {
    this.hasSearchFoundNothing.set(!results.length);
    const listedKeys = new Set(this.audienceEntries().map(({ audience }) => getAudienceKey(audience)));
    const newAudiences = results.filter((audience) => !listedKeys.has(getAudienceKey(audience)));
    this.audienceEntries.update((entries) => [
      ...entries,
      ...newAudiences.map((audience) => ({ audience, checked: false })),
    ]);
  });

  constructor() {
    const joinKeys = (audiences: readonly TargetAudienceTO[]) => audiences.map(getAudienceKey).join();
    preventDialogClosing(inject<ElementRef<HTMLElement>>(ElementRef).nativeElement, () => {
      const isChanged =
        joinKeys(this.selectedAudienceEntries().map(({ audience }) => audience)) !==
        joinKeys(this.wrapperList());
      if (isChanged) void this.messages.presentToast('Toque em Cancelar para sair sem salvar', 'info');
      return isChanged;
    });
  }

  /** Starts a search. The selected entries stay in the list, and the search results replace all other entries. */
  protected onInput(searchText: string): void {
    this.hasSearchFoundNothing.set(false);
    if (!searchText.trim()) {
      this.searchRequests.cancel();
      return;
    }
    this.audienceEntries.set(this.selectedAudienceEntries());
    this.searchRequests.sendSearchRequest(
      this.api.getList<TargetAudienceTO>('/system/listWrapperEntities', { text: searchText }),
    );
  }

  protected updateAudienceSelection(changedEntry: AudienceEntry, isSelected: boolean): void {
    this.audienceEntries.update((entries) =>
      entries.map((entry) => (entry === changedEntry ? { ...entry, checked: isSelected } : entry)),
    );
  }

  protected closeDialogAndReturnAudience(): void {
    void this.navigation.close(this.selectedAudienceEntries().map(({ audience }) => audience));
  }
}
