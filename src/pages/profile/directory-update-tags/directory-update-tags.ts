import { Component, computed, inject, input, linkedSignal, signal } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { map } from 'rxjs';
import { Navigation } from '../../../navigation/navigation';
import type { KeywordTO } from '../../../records/records';
import { Account } from '../../../services/account';
import { Keywords } from '../../../services/keywords';
import { Busy } from '../../../services/overlays/busy';
import { Messages } from '../../../services/overlays/messages';
import { Api, path } from '../../../services/server/api';
import { ignoreErrorIfRequestSucceeded } from '../../../services/server/request-retries';
import { DialogHeader } from '../../../shared/headers/dialog-header';
import { InfiniteScrollLoader } from '../../../shared/lists/infinite-scroll-loader';
import { ListStatus } from '../../../shared/lists/list-status';
import { PagedList } from '../../../shared/lists/paged-list';
import { RemoveButton } from '../../../shared/remove-button';
import { ui } from '../../../shared/ui';
import type { FullUserTO } from '../../people/records';

const INTERESTS_PER_PAGE = 20;

/** Dialog in which users edit their interests. Each change is saved at once. */
@Component({
  selector: 'page-directory-update-tags',
  imports: [ui, DialogHeader, InfiniteScrollLoader, ListStatus, RemoveButton, TranslatePipe],
  templateUrl: './directory-update-tags.html',
})
export class DirectoryUpdateTagsPage {
  /**
   * The user's interests. The dialog also writes each saved change into this array, because the page that has opened
   * the dialog reads the array afterwards.
   */
  readonly userKeywords = input<KeywordTO[]>([]);

  private readonly account = inject(Account);
  private readonly api = inject(Api);
  private readonly busy = inject(Busy);
  private readonly messages = inject(Messages);
  private readonly keywordService = inject(Keywords);
  protected readonly navigation = inject(Navigation);

  protected readonly interests = linkedSignal<readonly KeywordTO[]>(() => [...this.userKeywords()]);
  protected readonly searchText = signal('');
  /** The name of the interest that the user can create: the search text without spaces around it. */
  protected readonly newName = computed(() => this.searchText().trim());
  protected readonly keywords = new PagedList<KeywordTO>(INTERESTS_PER_PAGE, (start, length) =>
    this.keywordService.getKeywordsPagination(start, length, this.newName()).pipe(map(({ data }) => data)),
  );

  protected async addUserKeyword(keyword: KeywordTO): Promise<void> {
    if (this.interests().some(({ id }) => String(id) === String(keyword.id)))
      return this.messages.presentToast('Você já adicionou este Interesse', 'danger');
    await this.addOrRemoveInterest(keyword, true, 'Erro de conexão ao adicionar Interesse');
  }

  protected removeUserKeyword(keyword: KeywordTO): Promise<void> {
    return this.addOrRemoveInterest(keyword, false, 'Erro de conexão ao remover Interesse');
  }

  protected async createNewKeyword(): Promise<void> {
    const created = await this.busy.run(
      this.keywordService.postKeyword(this.newName()),
      'Erro de conexão ao adicionar Interesse',
    );
    if (!created.ok) return;
    this.searchText.set('');
    await this.addUserKeyword(created.value);
  }

  private async addOrRemoveInterest(keyword: KeywordTO, isAdding: boolean, errorText: string): Promise<void> {
    const { id } = keyword;
    const hasSameId = (other: KeywordTO) => String(other.id) === String(id);
    const profileRequest = this.api.get<FullUserTO>(
      path`/directory/full/${this.account.loggedUser()?.id ?? ''}`,
    );
    const isDone = ({ keywords }: FullUserTO) => !!keywords?.some(hasSameId) === isAdding;
    const request = isAdding
      ? this.keywordService.putUserKeyword(id)
      : this.keywordService.removeUserKeyword(id);
    if (
      !(await this.busy.run(request.pipe(ignoreErrorIfRequestSucceeded(profileRequest, isDone)), errorText))
        .ok
    )
      return;
    this.interests.update((interests) => [
      ...interests.filter((interest) => !hasSameId(interest)),
      ...(isAdding ? [keyword] : []),
    ]);
    this.userKeywords().splice(0, Infinity, ...this.interests());
  }
}
