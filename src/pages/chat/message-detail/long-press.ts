import { Directive, output } from '@angular/core';

const LONG_PRESS_DURATION_MS = 500;
/** A finger that moves less than this still counts as resting. */
const MAX_MOVE_PX = 10;
/** The browser sends the click within this time after the finger is lifted. */
const CLICK_DELAY_MS = 100;

/** Ignores the click when the finger is lifted: it would choose an entry of the menu that has just opened under it. */
function ignoreNextClick(): void {
  const ignore = (event: Event) => {
    event.preventDefault();
    event.stopPropagation();
  };
  document.addEventListener('click', ignore, { capture: true });
  const release = () =>
    setTimeout(() => document.removeEventListener('click', ignore, { capture: true }), CLICK_DELAY_MS);
  for (const lifted of ['pointerup', 'pointercancel'])
    document.addEventListener(lifted, release, { capture: true, once: true });
}

/** Emits when the user holds a finger on the element. A mouse has no effect: add a button for it. */
@Directive({
  selector: '[appLongPress]',
  host: {
    '(pointerdown)': 'startTimer($event)',
    '(pointermove)': 'cancelIfMoved($event)',
    '(pointerup)': 'cancelTimer()',
    '(pointercancel)': 'cancelTimer()',
    '(contextmenu)': 'preventContextMenu($event)',
  },
})
export class LongPress {
  readonly appLongPress = output();

  private timer?: ReturnType<typeof setTimeout>;
  private pressEvent?: PointerEvent;

  protected startTimer(event: PointerEvent): void {
    if (event.pointerType !== 'touch') return;
    this.pressEvent = event;
    clearTimeout(this.timer);
    this.timer = setTimeout(() => {
      ignoreNextClick();
      this.appLongPress.emit();
    }, LONG_PRESS_DURATION_MS);
  }

  protected cancelIfMoved({ clientX, clientY }: PointerEvent): void {
    const { pressEvent } = this;
    if (pressEvent && Math.hypot(clientX - pressEvent.clientX, clientY - pressEvent.clientY) > MAX_MOVE_PX)
      this.cancelTimer();
  }

  protected cancelTimer(): void {
    clearTimeout(this.timer);
    this.pressEvent = undefined;
  }

  /** Keeps the browser from opening its own menu after a long press. */
  protected preventContextMenu(event: Event): void {
    if (this.pressEvent) event.preventDefault();
  }
}
