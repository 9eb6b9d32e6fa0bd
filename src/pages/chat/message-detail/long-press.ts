import { Directive, output } from '@angular/core';

const HOLD = 500;
/** A finger that rests still moves a little. */
const TREMOR = 10;
/** The click of a lifted finger comes within this time. */
const CLICK_DELAY = 100;

/** What opens under the resting finger must not take its lifting for a tap. */
function swallowTap(): void {
  const swallow = (event: Event) => {
    event.preventDefault();
    event.stopPropagation();
  };
  document.addEventListener('click', swallow, { capture: true });
  const release = () =>
    setTimeout(() => document.removeEventListener('click', swallow, { capture: true }), CLICK_DELAY);
  for (const lifted of ['pointerup', 'pointercancel'])
    document.addEventListener(lifted, release, { capture: true, once: true });
}

/** A finger rests on the element. A mouse has better ways: give it a button. */
@Directive({
  selector: '[appLongPress]',
  host: {
    '(pointerdown)': 'begin($event)',
    '(pointermove)': 'move($event)',
    '(pointerup)': 'end()',
    '(pointercancel)': 'end()',
    '(contextmenu)': 'swallow($event)',
  },
})
export class LongPress {
  readonly appLongPress = output();

  private timer?: ReturnType<typeof setTimeout>;
  private start?: PointerEvent;

  protected begin(event: PointerEvent): void {
    if (event.pointerType !== 'touch') return;
    this.start = event;
    clearTimeout(this.timer);
    this.timer = setTimeout(() => {
      swallowTap();
      this.appLongPress.emit();
    }, HOLD);
  }

  protected move({ clientX, clientY }: PointerEvent): void {
    const { start } = this;
    if (start && Math.hypot(clientX - start.clientX, clientY - start.clientY) > TREMOR) this.end();
  }

  protected end(): void {
    clearTimeout(this.timer);
    this.start = undefined;
  }

  /** The browser's own menu for a resting finger. */
  protected swallow(event: Event): void {
    if (this.start) event.preventDefault();
  }
}
