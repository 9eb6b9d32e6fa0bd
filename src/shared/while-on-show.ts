import { ElementRef, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { filter, fromEvent, interval, merge, skip } from 'rxjs';
import { PushClient } from '../platform/push';
import { AppEvents } from '../services/app-events';

const PAUSE = 30_000;

/**
 * For what several people change together: runs now and then while the screen is on show, and at once
 * when its user returns to it or a notice arrives. Call it where the screen is set up.
 */
export function whileOnShow(run: () => void): void {
  const host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  merge(
    interval(PAUSE),
    // The first time the screen has only just loaded.
    fromEvent(host, 'ionViewDidEnter').pipe(skip(1)),
    fromEvent(window, 'focus'),
    inject(AppEvents).on('doRefresh'),
    inject(PushClient).received,
  )
    .pipe(
      // Another screen may stand on top of it. What lays out only what it holds has no height of its own.
      filter(() => !document.hidden && (host.closest<HTMLElement>('.ion-page') ?? host).offsetHeight > 0),
      takeUntilDestroyed(),
    )
    .subscribe(run);
}
