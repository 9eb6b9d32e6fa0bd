import { type Signal, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { catchError, EMPTY, finalize, type Observable, Subject, switchMap } from 'rxjs';

/** The search starts when the user has not typed for this many milliseconds. */
export const SEARCH_DELAY_AFTER_TYPING_MS = 1_000;

/** Sends search requests. A new request cancels the previous request. */
export class SearchRequests<Result> {
  private readonly searchStartedOrCancelled = new Subject<Observable<Result> | undefined>();
  private readonly isSearching = signal(false);
  readonly searching: Signal<boolean> = this.isSearching.asReadonly();
  private readonly hasNewestSearchFailed = signal(false);
  /** True if the newest search has failed. `retryNewestSearch` repeats the search. */
  readonly failed: Signal<boolean> = this.hasNewestSearchFailed.asReadonly();
  private newestRequest?: Observable<Result>;

  constructor(accept: (result: Result) => void) {
    this.searchStartedOrCancelled
      .pipe(
        switchMap((request) => {
          this.isSearching.set(request !== undefined);
          this.hasNewestSearchFailed.set(false);
          if (!request) return EMPTY;
          return request.pipe(
            catchError((error: unknown) => {
              console.error(error);
              this.hasNewestSearchFailed.set(true);
              return EMPTY;
            }),
            finalize(() => this.isSearching.set(false)),
          );
        }),
        takeUntilDestroyed(),
      )
      .subscribe(accept);
  }

  sendSearchRequest(request: Observable<Result>): void {
    this.newestRequest = request;
    this.searchStartedOrCancelled.next(request);
  }

  retryNewestSearch(): void {
    this.searchStartedOrCancelled.next(this.newestRequest);
  }

  cancel(): void {
    this.searchStartedOrCancelled.next(undefined);
  }
}
