import { Directive, output } from '@angular/core';

const LONG_PRESS_DURATION_MS = 500;
/** If the finger moves further than this, the press doesn't count as a long press. */
const MAX_FINGER_MOVE_PX = 10;
/** The browser sends a click at most this long after the user has lifted the finger. */
const MAX_CLICK_DELAY_AFTER_LONG_PRESS_MS = 100;

/** Ignores the click that follows a long press. The click would choose an entry of the menu that has just opened. */
function ignoreClickAfterLongPress(): void {
  const ignore = (event: Event) => {
    event.preventDefault();
    event.stopPropagation();
  };
  document.addEventListener('click', ignore, { capture: true });
  const release = () =>
    setTimeout(
      () => document.removeEventListener('click', ignore, { capture: true }),
      MAX_CLICK_DELAY_AFTER_LONG_PRESS_MS,
    );
  for (const lifted of ['pointerup', 'pointercancel'])
    document.addEventListener(lifted, release, { capture: true, once: true });
}

/** Emits when the user holds a finger on the element. Mouse users need a separate button. */
@Directive({
  selector: '[appLongPress]',
  host: {
    '(pointerdown)': 'startLongPressTimer($event)',
    '(pointermove)': 'cancelLongPressIfFingerMoved($event)',
    '(pointerup)': 'cancelLongPressTimer()',
    '(pointercancel)': 'cancelLongPressTimer()',
    '(contextmenu)': 'preventContextMenu($event)',
  },
})
export class LongPress {
  readonly appLongPress = output();

  private timer?: ReturnType<typeof setTimeout>;
  private pressEvent?: PointerEvent;

  protected startLongPressTimer(event: PointerEvent): void {
    if (event.pointerType !== 'touch') return;
    this.pressEvent = event;
    clearTimeout(this.timer);
    this.timer = setTimeout(() => {
      ignoreClickAfterLongPress();
      this.appLongPress.emit();
    }, LONG_PRESS_DURATION_MS);
  }

  protected cancelLongPressIfFingerMoved({ clientX, clientY }: PointerEvent): void {
    const { pressEvent } = this;
    if (
      pressEvent &&
      Math.hypot(clientX - pressEvent.clientX, clientY - pressEvent.clientY) > MAX_FINGER_MOVE_PX
    )
      this.cancelLongPressTimer();
  }

  protected cancelLongPressTimer(): void {
    clearTimeout(this.timer);
    this.pressEvent = undefined;
  }

  /** Prevents the browser's own menu after a long press. */
  protected preventContextMenu(event: Event): void {
    if (this.pressEvent) event.preventDefault();
  }
}
