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
import { Rights } from '../../services/rights';
import { recoverIfArrived, retryUntilAnswered, retryUntilReached } from '../../services/until-reached';
import { onRefresh } from '../refresh-triggers';

interface DetailOptions<Content> {
  /** The content's id, from wherever the screen was opened; only a whole number loads anything. */
  id: () => unknown;
  /** What the opener knows of the content: it shows until the server's record has come. */
  known?: () => Content | undefined;
  /** Nothing where there is none. */
  load: (id: number) => Observable<Content | null>;
  /** Who lacks this pod is led to their first one instead. */
  pod?: PageName | ((pod: PodTO) => boolean);
  /** The right that makes the user a manager of this content. */
  manager?: BasicOperation;
  /** Runs whenever the server's record has come, such as to mark it read. */
  loaded?: (content: Content) => unknown;
}

/** The one record that a detail screen shows, whoever opened the screen: a list, a link or a notice. */
export class Detail<Content extends { id: number }> {
  private readonly deletion = inject(Deletion);
  private readonly destroyRef = inject(DestroyRef);
  private readonly events = inject(AppEvents);
  private readonly menu = inject(Menu);
  private readonly navigation = inject(Navigation);
  private readonly pods = inject(Pods);
  private readonly rights = inject(Rights);
  private readonly view = inject(ChangeDetectorRef);

  readonly id = computed(() => parseId(this.options.id()));
  private readonly answer = rxResource({
    params: () => this.id(),
    stream: ({ params: id }) => defer(() => this.load(id)),
  });
  /** When the server was asked for the record on show: it may not know of what happened later. */
  readonly askedAt = signal(0);
  private readonly shown = linkedSignal<Content | undefined, Content | undefined>({
    source: () => (this.answer.hasValue() ? (this.answer.value() ?? undefined) : undefined),
    // A failed reload leaves the record before it, but nobody sees one record as another.
    computation: (content, previous) =>
      content ?? (parseId(previous?.value?.id) === untracked(this.id) ? previous?.value : this.known()),
  });

  readonly isLoading = this.answer.isLoading;
  readonly error = this.answer.error;
  /** Somebody has deleted or withdrawn it, or it never was. */
  readonly isGone = computed(() => {
    if (this.id() === undefined || (this.answer.hasValue() && !this.answer.value())) return true;
    return isNotFound(this.error());
  });
  /** The server's record, or what the opener knew of it. */
  readonly content = computed(() => (this.isGone() ? undefined : this.shown()));
  /** The server's record alone: what is edited or commented on has to be whole. */
  readonly record = computed(() => (this.askedAt() ? this.content() : undefined));
  private refresher?: HTMLIonRefresherElement;
  /** Whether the server takes the user for a manager of this content; "late" while it is asked again. */
  private readonly right = signal<boolean | 'late' | undefined>(undefined);
  private asking = Subscription.EMPTY;
  private renewing = Subscription.EMPTY;
  private isDeleted = false;
  /** Until then the server may not know what the user has done to the record. */
  private settledAt = 0;
  readonly isManager = computed(() => this.right() === true);
  /** Until then nobody should write as somebody who they may not be. */
  readonly isRightKnown = computed(() => typeof this.right() === 'boolean');
  readonly isRightLate = computed(() => this.right() === 'late');

  constructor(private readonly options: DetailOptions<Content>) {
    this.askRight();
    onRefresh(() => this.refresh());
    effect(() => {
      if (!this.isLoading()) void this.refresher?.complete();
    });
    // What the screen was opened with is there only after its constructor.
    const guard = effect(() => {
      guard.destroy();
      untracked(() => this.requirePod());
    });
    // The lists behind still show it. Some of those who listen ask for the record again: they are told once.
    const farewell = effect(() => {
      if (!isNotFound(this.error())) return;
      farewell.destroy();
      this.events.publish('reloadPage');
    });
  }

  reload(refresher?: HTMLIonRefresherElement): void {
    this.refresher = refresher;
    this.answer.reload();
    if (!this.isRightKnown()) this.askRight();
  }

  /** Brings what has changed since, without a sign of it. */
  refresh(): void {
    const id = this.id();
    if (id === undefined || !this.record() || this.isLoading() || this.isDeleted) return;
    const before = this.shown();
    const askedAt = performance.now();
    this.renewing.unsubscribe();
    // Several things may say at once that something has changed.
    this.renewing = timer(Math.max(0, this.settledAt - performance.now()))
      .pipe(
        switchMap(() => this.options.load(id)),
        retryUntilReached(),
        takeUntilDestroyed(this.destroyRef),
      )
      .subscribe({
        next: (content) => {
          if (this.isLoading()) return;
          // What the user has done meanwhile may be missing in the answer.
          if (this.shown() !== before) return this.refresh();
          if (!content) return this.reload();
          this.askedAt.set(askedAt);
          if (this.error() || JSON.stringify(content) !== JSON.stringify(before)) this.answer.set(content);
        },
        error: (error) => isNotFound(error) && this.reload(),
      });
  }

  /** The record as the server has it now, for a step that must not rest on an older one. */
  loadLatest(): Observable<Content | null> {
    return defer(() => this.load(this.id() ?? 0)).pipe(
      tap({
        next: (content) => (content ? this.answer.set(content) : this.reload()),
        error: (error) => isNotFound(error) && this.reload(),
      }),
    );
  }

  /** For a sending: without an answer, it has worked if the server's record shows it. */
  recoverIfShown<Answer>(isDone: (content: Content) => unknown) {
    return recoverIfArrived<Answer, Content | null>(this.loadLatest(), (now) => now && isDone(now));
  }

  /** Changes the record in place, such as after a like. */
  change(update: (content: Content) => Content): void {
    this.settledAt = getStaleReadsEnd();
    this.shown.update((content) => content && update(content));
  }

  /** Asks, deletes and leaves the screen. Answers whether the content was deleted. */
  async delete(request: Observable<unknown>, texts?: DeletionTexts): Promise<boolean> {
    if (!(await this.deletion.run(request, texts))) return false;
    this.isDeleted = true;
    // Until it has closed, the screen stays as it was.
    this.view.detach();
    // Where it was the app's first one, nothing leads back to it.
    if (!(await this.navigation.back())) this.navigation.forgetTrail();
    return true;
  }

  private askRight(): void {
    const { manager } = this.options;
    if (!manager) return;
    this.asking.unsubscribe();
    this.asking = this.rights
      .getBasicOperation(manager)
      .pipe(
        finalize(() => this.right.update((right) => right ?? 'late')),
        retryUntilAnswered(false),
        takeUntilDestroyed(this.destroyRef),
      )
      .subscribe((isManager) => this.right.set(isManager));
  }

  private load(id: number): Observable<Content | null> {
    const askedAt = performance.now();
    return this.options.load(id).pipe(
      tap((content) => {
        this.askedAt.set(askedAt);
        if (content) this.options.loaded?.(content);
      }),
    );
  }

  private known(): Content | undefined {
    const known = this.options.known?.();
    // An id alone says nothing that could be shown.
    const isTelling = known && Object.keys(known).length > 1;
    return isTelling && parseId(known.id) === this.id() ? known : undefined;
  }

  private requirePod(): void {
    const { pod } = this.options;
    if (!pod) return;
    const isWanted =
      typeof pod === 'function' ? pod : ({ podTypeForMobile }: PodTO) => podTypeForMobile === pod;
    if (this.menu.pods().some(isWanted)) return;
    // The menu on show may be old, or not there yet when a notice has started the app.
    this.menu
      .getServerLeftMenu()
      .pipe(
        catchError(() => EMPTY),
        takeUntilDestroyed(this.destroyRef),
      )
      .subscribe((menu) => {
        if (!this.menu.pods(menu).some(isWanted)) void this.pods.openFirst(menu);
      });
  }
}
