import {
  ChangeDetectorRef,
  computed,
  DestroyRef,
  effect,
  inject,
  linkedSignal,
  signal,
  untracked,
} from '@angular/core';
import { rxResource, takeUntilDestroyed } from '@angular/core/rxjs-interop';
import {
  catchError,
  defer,
  EMPTY,
  finalize,
  type Observable,
  type OperatorFunction,
  Subscription,
  switchMap,
  tap,
  timer,
} from 'rxjs';
import { Navigation } from '../../navigation/navigation';
import type { PageName } from '../../navigation/page-registry';
import { Pods } from '../../navigation/pods';
import { parseRecordId } from '../../records/parse-id';
import type { BasicOperation, PodTO } from '../../records/records';
import { AppEvents, getEndOfStaleDataPeriod } from '../../services/app-events';
import { Deletion, type DeletionTexts } from '../../services/deletion';
import { Menu } from '../../services/menu';
import { Busy } from '../../services/overlays/busy';
import { Permissions } from '../../services/permissions';
import {
  ignoreErrorIfRequestSucceeded,
  retryUntilAcceptedOrRejected,
  retryUntilServerIsReached,
} from '../../services/server/request-retries';
import { isNotFoundError, isServerUnreachableError } from '../../services/server/server-errors';
import { onRefresh } from '../refresh-triggers';

interface DetailOptions<Content> {
  /** The id of the record. If it is not a whole number, the page says that the record doesn't exist. */
  id: () => unknown;
  /** The record as the previous page has passed it. It is displayed until the server responds. */
  initialRecord?: () => Content | undefined;
  /** Loads the record. Some servers return null if the record doesn't exist. */
  load: (id: number) => Observable<Content | null>;
  /** The menu entry that users need to open this page. Users without this entry are sent to another page. */
  requiredPod?: PageName | ((pod: PodTO) => boolean);
  /** The permission that makes the user a manager of the record. */
  managerRight?: BasicOperation;
  /**
   * Runs when the record has loaded, for example to mark its notifications as read. Doesn't run after a background
   * refresh.
   */
  onLoaded?: (content: Content) => unknown;
}

/**
 * Loads and refreshes the record that a detail page displays, such as an article.
 *
 * - `content` is the record to display: first as the previous page has passed it, later as the server returned it.
 * - `record` is undefined until the server has responded. Only this complete record may be edited or commented on.
 * - `isLoading` and `error` describe the last request. If reloading fails, the previous record stays visible.
 * - `isGone` is true if the record doesn't exist.
 * - `refresh` runs after each change that the user makes in the app, and when the user returns to the app.
 * - `changeRecord` changes the displayed record at once, such as after a like. The next refresh then waits a few
 *   seconds, because the server may still return the old data.
 * - `isManager` is true if the user is a manager of the record. `isUserRoleKnown` is false until the role has loaded.
 */
export class Detail<Content extends { id: number }> {
  private readonly busy = inject(Busy);
  private readonly deletion = inject(Deletion);
  private readonly destroyRef = inject(DestroyRef);
  private readonly events = inject(AppEvents);
  private readonly menu = inject(Menu);
  private readonly navigation = inject(Navigation);
  private readonly pods = inject(Pods);
  private readonly rights = inject(Permissions);
  private readonly changeDetector = inject(ChangeDetectorRef);

  readonly id = computed(() => parseRecordId(this.options.id()));
  private readonly loadedRecord = rxResource({
    params: () => this.id(),
    stream: ({ params: id }) => defer(() => this.loadRecord(id)),
  });
  /** The time of the request that returned the displayed record, by `performance.now()`. */
  readonly recordRequestedAt = signal(0);
  private readonly displayedRecord = linkedSignal<Content | undefined, Content | undefined>({
    source: () => (this.loadedRecord.hasValue() ? (this.loadedRecord.value() ?? undefined) : undefined),
    // If reloading fails, the previous record stays visible, unless the page now displays another record.
    computation: (content, previous) =>
      content ??
      (parseRecordId(previous?.value?.id) === untracked(this.id)
        ? previous?.value
        : this.findRecordFromPreviousPage()),
  });

  readonly isLoading = this.loadedRecord.isLoading;
  readonly error = this.loadedRecord.error;
  /** The record was deleted or never existed. */
  readonly isGone = computed(() => {
    if (this.id() === undefined || (this.loadedRecord.hasValue() && !this.loadedRecord.value())) return true;
    return isNotFoundError(this.error());
  });
  /** The record to display. Until the server responds, this is the record that the previous page has passed. */
  readonly content = computed(() => (this.isGone() ? undefined : this.displayedRecord()));
  /** The complete record from the server, or undefined until it has loaded. */
  readonly record = computed(() => (this.recordRequestedAt() ? this.content() : undefined));
  private refresher?: HTMLIonRefresherElement;
  /** The user's role for this record. "late" means that the request for the role has failed and is being repeated. */
  private readonly userRole = signal<'unknown' | 'late' | 'manager' | 'user'>('unknown');
  private roleRequest = Subscription.EMPTY;
  private refreshRequest = Subscription.EMPTY;
  private isRecordDeleted = false;
  /** True if a refresh was requested while the record was loading. It runs when the record has loaded. */
  private isRefreshWaiting = false;
  /** Until this time, the server may return the record without the user's last change. */
  private staleDataPeriodEnd = 0;
  /**
   * Recognises the last change in the record if the change has failed without a response. The server may have made the
   * change, which a refresh then shows.
   */
  private isUnconfirmedChangeDone?: (content: Content) => unknown;
  readonly isManager = computed(() => this.userRole() === 'manager');
  /** True once the server has said whether the user is a manager of the record. */
  readonly isUserRoleKnown = computed(() => this.isManager() || this.userRole() === 'user');
  readonly hasLoadingUserRoleFailed = computed(() => this.userRole() === 'late');

  constructor(private readonly options: DetailOptions<Content>) {
    this.loadUserRole();
    onRefresh(() => this.refresh());
    effect(() => {
      if (this.isLoading()) return;
      void this.refresher?.complete();
      if (this.isRefreshWaiting) untracked(() => this.refresh());
    });
    effect(() => {
      const record = this.record();
      if (!record || !this.isUnconfirmedChangeDone?.(record)) return;
      this.isUnconfirmedChangeDone = undefined;
      this.busy.reportLateSuccess();
    });
    // Runs in an effect, because the page's inputs are not set yet in the constructor.
    const checkPod = effect(() => {
      checkPod.destroy();
      untracked(() => this.requirePod());
    });
    // If the record doesn't exist, refreshes the lists that still show it. Runs only once, because each refresh reports
    // the same error.
    const refreshLists = effect(() => {
      if (!isNotFoundError(this.error())) return;
      refreshLists.destroy();
      this.events.publish('dataChanged');
    });
  }

  reload(refresher?: HTMLIonRefresherElement): void {
    this.refresher = refresher;
    this.loadedRecord.reload();
    if (!this.isUserRoleKnown()) this.loadUserRole();
  }

  /** Refreshes the record without a loading indicator. */
  refresh(): void {
    const id = this.id();
    this.isRefreshWaiting = this.isLoading();
    if (id === undefined || !this.record() || this.isRefreshWaiting || this.isRecordDeleted) return;
    const before = this.displayedRecord();
    const askedAt = performance.now();
    this.refreshRequest.unsubscribe();
    // If several events request a refresh at the same time, only one request is sent.
    this.refreshRequest = timer(this.staleDataPeriodEnd - performance.now())
      .pipe(
        switchMap(() => this.options.load(id)),
        retryUntilServerIsReached(),
        takeUntilDestroyed(this.destroyRef),
      )
      .subscribe({
        next: (content) => {
          if (this.isLoading()) return;
          // If the user has changed the record since the request, the server's response is outdated.
          if (this.displayedRecord() !== before) return this.refresh();
          if (!content) return this.reload();
          this.recordRequestedAt.set(askedAt);
          if (this.error() || JSON.stringify(content) !== JSON.stringify(before))
            this.loadedRecord.set(content);
        },
        error: (error) => isNotFoundError(error) && this.reload(),
      });
  }

  /** Loads the record again, before an action that needs current data. */
  loadLatestVersionOfRecord(): Observable<Content | null> {
    return defer(() => this.loadRecord(this.id() ?? 0)).pipe(
      tap({
        next: (content) => (content ? this.loadedRecord.set(content) : this.reload()),
        error: (error) => isNotFoundError(error) && this.reload(),
      }),
    );
  }

  /**
   * Handles timeouts of a request that changes the record. After a timeout, the record is loaded again. The request
   * counts as successful if `isDone` returns true for the loaded record. If only a later refresh shows the change, the
   * error message disappears.
   */
  recoverIfRecordShowsChange<Result>(
    isDone: (content: Content) => unknown,
  ): OperatorFunction<Result, Result | Content | null> {
    return (request) =>
      defer(() => {
        this.isUnconfirmedChangeDone = undefined;
        return request.pipe(
          ignoreErrorIfRequestSucceeded(this.loadLatestVersionOfRecord(), (now) => now && isDone(now)),
          tap({
            next: () => this.busy.blockButtonThatMayUndoChange(),
            error: (error) => {
              if (isServerUnreachableError(error)) this.isUnconfirmedChangeDone = isDone;
            },
          }),
        );
      });
  }

  /** Changes the displayed record at once, such as after a like. */
  changeRecord(update: (content: Content) => Content): void {
    this.staleDataPeriodEnd = getEndOfStaleDataPeriod();
    this.displayedRecord.update((content) => content && update(content));
  }

  /** Asks for confirmation, deletes the record and leaves the page. Returns whether the record was deleted. */
  async delete(request: Observable<unknown>, texts?: DeletionTexts): Promise<boolean> {
    if (!(await this.deletion.confirmAndDelete(request, texts))) return false;
    this.isRecordDeleted = true;
    // Stops updating the page. Otherwise, it would report that the record doesn't exist until it has closed.
    this.changeDetector.detach();
    // There is no previous page if the app was opened with a link to this page.
    if (!(await this.navigation.goBack())) this.navigation.clearRootPagesInBackStack();
    return true;
  }

  private loadUserRole(): void {
    const { managerRight } = this.options;
    if (!managerRight) return;
    this.roleRequest.unsubscribe();
    this.roleRequest = this.rights
      .getBasicOperation(managerRight)
      .pipe(
        finalize(() => this.userRole.update((role) => (role === 'unknown' ? 'late' : role))),
        retryUntilAcceptedOrRejected(false),
        takeUntilDestroyed(this.destroyRef),
      )
      .subscribe((isManager) => this.userRole.set(isManager ? 'manager' : 'user'));
  }

  private loadRecord(id: number): Observable<Content | null> {
    const askedAt = performance.now();
    return this.options.load(id).pipe(
      tap((content) => {
        this.recordRequestedAt.set(askedAt);
        if (content) this.options.onLoaded?.(content);
      }),
    );
  }

  private findRecordFromPreviousPage(): Content | undefined {
    const known = this.options.initialRecord?.();
    // If a link has opened the page, only the id is known.
    const hasContent = known && Object.keys(known).length > 1;
    return hasContent && parseRecordId(known.id) === this.id() ? known : undefined;
  }

  /** Opens another page if the user's menu does not contain `requiredPod`. */
  private requirePod(): void {
    const { requiredPod } = this.options;
    if (!requiredPod) return;
    const isRequired =
      typeof requiredPod === 'function'
        ? requiredPod
        : ({ podTypeForMobile }: PodTO) => podTypeForMobile === requiredPod;
    if (this.menu.pods().some(isRequired)) return;
    // The stored menu may be outdated. The server's menu decides whether the user may see the page.
    this.menu
      .getServerLeftMenu()
      .pipe(
        catchError(() => EMPTY),
        takeUntilDestroyed(this.destroyRef),
      )
      .subscribe((menu) => {
        if (!this.menu.pods(menu).some(isRequired)) void this.pods.openFirstMenuEntryWithPage(menu);
      });
  }
}
