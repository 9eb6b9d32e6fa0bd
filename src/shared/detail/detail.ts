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
  Subscription,
  switchMap,
  tap,
  timer,
} from 'rxjs';
import { Navigation } from '../../navigation/navigation';
import type { PageName } from '../../navigation/page-registry';
import { Pods } from '../../navigation/pods';
import { parseId } from '../../records/parse-id';
import type { BasicOperation, PodTO } from '../../records/records';
import { AppEvents, getStaleReadsEnd } from '../../services/app-events';
import { isNotFound } from '../../services/busy';
import { Deletion, type DeletionTexts } from '../../services/deletion';
import { Menu } from '../../services/menu';
import { Permissions } from '../../services/permissions';
import { recoverIfArrived, retryUntilAnswered, retryUntilReached } from '../../services/request-retries';
import { onRefresh } from '../refresh-triggers';

interface DetailOptions<Content> {
  /**
   * The record's id. It may come from a link: unless it is a whole number, the page says that the record doesn't exist.
   */
  id: () => unknown;
  /** The record as the opening page passed it. It is displayed until the server has responded. */
  initialRecord?: () => Content | undefined;
  /** May return null if the record doesn't exist. */
  load: (id: number) => Observable<Content | null>;
  /** The pod that the user needs to see the record. Users without it are sent to their first pod. */
  requiredPod?: PageName | ((pod: PodTO) => boolean);
  /** The right that makes the user a manager of the record. */
  managerRight?: BasicOperation;
  /** Runs each time the record was loaded, such as to mark its notices as read. A background refresh doesn't count. */
  onLoaded?: (content: Content) => unknown;
}

/**
 * The record that a detail page displays. The page is opened with an id or a record, by a list, a link or a notice.
 *
 * - `content` is the record as the opening page passed it, and later as the server returned it. `record` is undefined
 *   until the server has responded: only complete records may be edited or commented on.
 * - `isLoading` and `error` are about the last request. After a failed reload the previous record stays. `isGone` is
 *   true if the server has no such record.
 * - `refresh` runs after each change that the user makes in the app, and when the user returns. `change` updates the
 *   record in place. Refreshes then wait until the server returns no stale data.
 * - `role` says whether the user is a manager of the record. Pages on which this role matters offer no message bar
 *   until it is known.
 *
 * Always true: the page never displays one record under the id of another, and an older response never undoes a change
 * in place.
 */
export class Detail<Content extends { id: number }> {
  private readonly deletion = inject(Deletion);
  private readonly destroyRef = inject(DestroyRef);
  private readonly events = inject(AppEvents);
  private readonly menu = inject(Menu);
  private readonly navigation = inject(Navigation);
  private readonly pods = inject(Pods);
  private readonly rights = inject(Permissions);
  private readonly changeDetector = inject(ChangeDetectorRef);

  readonly id = computed(() => parseId(this.options.id()));
  private readonly loadedRecord = rxResource({
    params: () => this.id(),
    stream: ({ params: id }) => defer(() => this.load(id)),
  });
  /** When the displayed record was requested, by `performance.now()`. It may lack changes that were made later. */
  readonly requestedAt = signal(0);
  private readonly displayedRecord = linkedSignal<Content | undefined, Content | undefined>({
    source: () => (this.loadedRecord.hasValue() ? (this.loadedRecord.value() ?? undefined) : undefined),
    // After a failed reload the previous record stays, unless the page now has another id.
    computation: (content, previous) =>
      content ??
      (parseId(previous?.value?.id) === untracked(this.id) ? previous?.value : this.findInitialRecord()),
  });

  readonly isLoading = this.loadedRecord.isLoading;
  readonly error = this.loadedRecord.error;
  /** The record was deleted or never existed. */
  readonly isGone = computed(() => {
    if (this.id() === undefined || (this.loadedRecord.hasValue() && !this.loadedRecord.value())) return true;
    return isNotFound(this.error());
  });
  /** The record from the server or, until that has loaded, from the opening page. */
  readonly content = computed(() => (this.isGone() ? undefined : this.displayedRecord()));
  /** The record from the server. Only a complete record may be edited or commented on. */
  readonly record = computed(() => (this.requestedAt() ? this.content() : undefined));
  private refresher?: HTMLIonRefresherElement;
  /** The user's role for this record. "late" means that loading the right has failed and is being repeated. */
  private readonly role = signal<'unknown' | 'late' | 'manager' | 'user'>('unknown');
  private roleRequest = Subscription.EMPTY;
  private refreshRequest = Subscription.EMPTY;
  private isDeleted = false;
  /** Until this time a refresh could undo a change in place. */
  private staleUntil = 0;
  readonly isManager = computed(() => this.role() === 'manager');
  /** Until the right is known, the user could write a comment under the wrong role. */
  readonly isRoleKnown = computed(() => this.isManager() || this.role() === 'user');
  readonly isRoleLate = computed(() => this.role() === 'late');

  constructor(private readonly options: DetailOptions<Content>) {
    this.loadRole();
    onRefresh(() => this.refresh());
    effect(() => {
      if (!this.isLoading()) void this.refresher?.complete();
    });
    // Angular sets the page's inputs only after its constructor.
    const checkPod = effect(() => {
      checkPod.destroy();
      untracked(() => this.requirePod());
    });
    // Lists still show the deleted record. The effect runs only once, since refreshing repeats the same error.
    const refreshLists = effect(() => {
      if (!isNotFound(this.error())) return;
      refreshLists.destroy();
      this.events.publish('reloadPage');
    });
  }

  reload(refresher?: HTMLIonRefresherElement): void {
    this.refresher = refresher;
    this.loadedRecord.reload();
    if (!this.isRoleKnown()) this.loadRole();
  }

  /** Refreshes the record without a loading indicator. */
  refresh(): void {
    const id = this.id();
    if (id === undefined || !this.record() || this.isLoading() || this.isDeleted) return;
    const before = this.displayedRecord();
    const askedAt = performance.now();
    this.refreshRequest.unsubscribe();
    // Several events may request a refresh at the same time: the timer turns them into one.
    this.refreshRequest = timer(Math.max(0, this.staleUntil - performance.now()))
      .pipe(
        switchMap(() => this.options.load(id)),
        retryUntilReached(),
        takeUntilDestroyed(this.destroyRef),
      )
      .subscribe({
        next: (content) => {
          if (this.isLoading()) return;
          // The response may lack what the user has changed meanwhile.
          if (this.displayedRecord() !== before) return this.refresh();
          if (!content) return this.reload();
          this.requestedAt.set(askedAt);
          if (this.error() || JSON.stringify(content) !== JSON.stringify(before))
            this.loadedRecord.set(content);
        },
        error: (error) => isNotFound(error) && this.reload(),
      });
  }

  /** Loads the record again, for an action that must not rely on old data. */
  loadLatest(): Observable<Content | null> {
    return defer(() => this.load(this.id() ?? 0)).pipe(
      tap({
        next: (content) => (content ? this.loadedRecord.set(content) : this.reload()),
        error: (error) => isNotFound(error) && this.reload(),
      }),
    );
  }

  /**
   * For a request whose response may get lost. If that happens, the record is loaded again, and the request counts as
   * successful if `isDone` returns true for it.
   */
  recoverIfShown<Result>(isDone: (content: Content) => unknown) {
    return recoverIfArrived<Result, Content | null>(this.loadLatest(), (now) => now && isDone(now));
  }

  /** Changes the record in place, such as after a like. */
  changeRecord(update: (content: Content) => Content): void {
    this.staleUntil = getStaleReadsEnd();
    this.displayedRecord.update((content) => content && update(content));
  }

  /** Asks for confirmation, deletes the record and leaves the page. Returns whether the record was deleted. */
  async delete(request: Observable<unknown>, texts?: DeletionTexts): Promise<boolean> {
    if (!(await this.deletion.confirmAndDelete(request, texts))) return false;
    this.isDeleted = true;
    // Without the record the page would say that it doesn't exist, until the page has closed.
    this.changeDetector.detach();
    // If the page was the first one in the app, the back stack has nothing to return to.
    if (!(await this.navigation.goBack())) this.navigation.clearEarlierRoots();
    return true;
  }

  private loadRole(): void {
    const { managerRight } = this.options;
    if (!managerRight) return;
    this.roleRequest.unsubscribe();
    this.roleRequest = this.rights
      .getBasicOperation(managerRight)
      .pipe(
        finalize(() => this.role.update((role) => (role === 'unknown' ? 'late' : role))),
        retryUntilAnswered(false),
        takeUntilDestroyed(this.destroyRef),
      )
      .subscribe((isManager) => this.role.set(isManager ? 'manager' : 'user'));
  }

  private load(id: number): Observable<Content | null> {
    const askedAt = performance.now();
    return this.options.load(id).pipe(
      tap((content) => {
        this.requestedAt.set(askedAt);
        if (content) this.options.onLoaded?.(content);
      }),
    );
  }

  private findInitialRecord(): Content | undefined {
    const known = this.options.initialRecord?.();
    // Links pass only an id.
    const hasContent = known && Object.keys(known).length > 1;
    return hasContent && parseId(known.id) === this.id() ? known : undefined;
  }

  private requirePod(): void {
    const { requiredPod } = this.options;
    if (!requiredPod) return;
    const isRequired =
      typeof requiredPod === 'function'
        ? requiredPod
        : ({ podTypeForMobile }: PodTO) => podTypeForMobile === requiredPod;
    if (this.menu.pods().some(isRequired)) return;
    // The menu may be outdated, or not loaded yet if a notice has started the app.
    this.menu
      .getServerLeftMenu()
      .pipe(
        catchError(() => EMPTY),
        takeUntilDestroyed(this.destroyRef),
      )
      .subscribe((menu) => {
        if (!this.menu.pods(menu).some(isRequired)) void this.pods.openFirstPod(menu);
      });
  }
}
