import { afterNextRender, ElementRef, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { defer, filter, interval, merge, Observable, of, skip, Subject, switchMap, take } from 'rxjs';
import { PushClient } from '../platform/push';
import { AppEvents } from '../services/app-events';

const REFRESH_INTERVAL_MS = 30_000;

// An element with `display: contents` has no height, so the height of the whole page counts.
const findPage = (host: HTMLElement) => host.closest<HTMLElement>('.ion-page') ?? host;

/** Ionic hides covered pages, and a hidden element has no height. */
const isVisible = (page: HTMLElement) => !document.hidden && page.offsetHeight > 0;

/** Emits each time the page becomes visible, such as when the page that covers it is closed. */
const watchAppearances = (page: HTMLElement) =>
  new Observable<void>((subscriber) => {
    const observer = new IntersectionObserver((entries) => {
      if (entries.at(-1)?.isIntersecting) subscriber.next();
    });
    observer.observe(page);
    return () => observer.disconnect();
  });

/**
 * Runs `refresh` after each change that the user makes in the app, and when the user returns to it. If the page is
 * covered, `refresh` runs once it is visible again. Call this function in the page's constructor.
 */
export function onRefresh(refresh: () => void, trigger = inject(AppEvents).refreshNeeded): void {
  const host = inject<ElementRef<HTMLElement>>(ElementRef, { optional: true })?.nativeElement;
  const untilVisible = defer(() => {
    const page = host && findPage(host);
    return !page || isVisible(page) ? of(undefined) : watchAppearances(page).pipe(take(1));
  });
  trigger
    .pipe(
      switchMap(() => untilVisible),
      takeUntilDestroyed(),
    )
    .subscribe(refresh);
}

/**
 * For data that several people change. Runs `run` while the page is visible: every 30 seconds, when the user returns to
 * the page, when a notice arrives, and when the server has caught up with the user's last change. Call this function in
 * the page's constructor.
 */
export function repeatWhileVisible(run: () => void, pause = REFRESH_INTERVAL_MS): void {
  const host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  const events = inject(AppEvents);
  const built = new Subject<void>();
  afterNextRender(() => built.next());
  merge(
    interval(pause),
    // The page has just loaded its data when it appears for the first time.
    built.pipe(
      switchMap(() => watchAppearances(findPage(host))),
      skip(1),
    ),
    events.on('doRefresh'),
    events.serverCaughtUp,
    inject(PushClient).notificationReceived,
  )
    .pipe(
      filter(() => isVisible(findPage(host))),
      takeUntilDestroyed(),
    )
    .subscribe(run);
}
