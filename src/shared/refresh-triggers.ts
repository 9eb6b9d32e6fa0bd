import { afterNextRender, ElementRef, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { defer, filter, interval, merge, Observable, of, skip, Subject, switchMap, take } from 'rxjs';
import { PushClient } from '../platform/push';
import { AppEvents } from '../services/app-events';

const REFRESH_INTERVAL_MS = 30_000;

// Returns the whole page, because the component itself may have no height.
const findSurroundingPage = (host: HTMLElement) => host.closest<HTMLElement>('.ion-page') ?? host;

/** Ionic hides a page while another page covers it. A hidden page has no height. */
const isPageVisible = (page: HTMLElement) => !document.hidden && page.offsetHeight > 0;

/** Emits each time the page becomes visible, for example when the user returns from a detail page. */
const watchPageBecomingVisible = (page: HTMLElement) =>
  new Observable<void>((subscriber) => {
    const observer = new IntersectionObserver((entries) => {
      if (entries.at(-1)?.isIntersecting) subscriber.next();
    });
    observer.observe(page);
    return () => observer.disconnect();
  });

/**
 * Runs `refresh` after each change that the user makes in the app, and when the user returns to the app. If another
 * page covers this page, `refresh` runs when this page is visible again. Call this function in the page's constructor.
 */
export function onRefresh(refresh: () => void): void {
  const host = inject<ElementRef<HTMLElement>>(ElementRef, { optional: true })?.nativeElement;
  const untilVisible = defer(() => {
    const page = host && findSurroundingPage(host);
    return !page || isPageVisible(page) ? of(undefined) : watchPageBecomingVisible(page).pipe(take(1));
  });
  inject(AppEvents)
    .refreshNeeded.pipe(
      switchMap(() => untilVisible),
      takeUntilDestroyed(),
    )
    .subscribe(refresh);
}

/**
 * Runs `run` when the user returns from another page that has covered this page. Call this function in the page's
 * constructor.
 */
export function onReturnToPage(run: () => void): void {
  const host = inject<ElementRef<HTMLElement>>(ElementRef, { optional: true })?.nativeElement;
  if (!host) return;
  const built = new Subject<void>();
  afterNextRender(() => built.next());
  built
    .pipe(
      switchMap(() => watchPageBecomingVisible(findSurroundingPage(host))),
      // Skips the first time that the page appears, because its data has just been loaded.
      skip(1),
      takeUntilDestroyed(),
    )
    .subscribe(run);
}

/**
 * Runs `run` every 30 seconds while the page is visible, to show changes by other people. `run` also runs when the user
 * returns from another page or receives a notification. Call this function in the page's constructor.
 */
export function repeatWhilePageIsVisible(run: () => void, pauseMs = REFRESH_INTERVAL_MS): void {
  const host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  onReturnToPage(run);
  merge(interval(pauseMs), inject(PushClient).pushNotificationReceived)
    .pipe(
      filter(() => isPageVisible(findSurroundingPage(host))),
      takeUntilDestroyed(),
    )
    .subscribe(run);
}
