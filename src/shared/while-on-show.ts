import { afterNextRender, ElementRef, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { filter, interval, merge, Observable, skip, Subject, switchMap } from 'rxjs';
import { PushClient } from '../platform/push';
import { AppEvents } from '../services/app-events';

const PAUSE = 30_000;

/** Each time the page comes into sight: another screen was on top of it, or another tab beside it on show. */
const appearances = (page: HTMLElement) =>
  new Observable<void>((subscriber) => {
    const observer = new IntersectionObserver((entries) => {
      if (entries.at(-1)?.isIntersecting) subscriber.next();
    });
    observer.observe(page);
    return () => observer.disconnect();
  });

/**
 * For what several people change together: runs now and then while the screen is on show, and at once
 * when its user returns to it, has changed something, or a notice arrives. Call it where the screen is set up.
 */
export function whileOnShow(run: () => void, pause = PAUSE): void {
  const host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  // What lays out only what it holds has no height of its own.
  const page = () => host.closest<HTMLElement>('.ion-page') ?? host;
  const built = new Subject<void>();
  afterNextRender(() => built.next());
  merge(
    interval(pause),
    // The first time the screen has only just loaded.
    built.pipe(
      switchMap(() => appearances(page())),
      skip(1),
    ),
    inject(AppEvents).outdated,
    inject(PushClient).received,
  )
    .pipe(
      filter(() => !document.hidden && page().offsetHeight > 0),
      takeUntilDestroyed(),
    )
    .subscribe(run);
}
