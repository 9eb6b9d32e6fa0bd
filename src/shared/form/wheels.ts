import type {} from '@ionic/core';
import { typedOption } from '../type-ahead';

/** The framework names them in English only. */
const names: Record<string, string | undefined> = {
  'Select a date': 'Data',
  'Select a day': 'Dia',
  'Select a month': 'Mês',
  'Select a year': 'Ano',
  'Select an hour': 'Hora',
  'Select a minute': 'Minuto',
};

/** What the framework's own wheels call on each other. */
type Wheel = HTMLIonPickerColumnElement & {
  setValue: (value: unknown) => Promise<void>;
  scrollActiveItemIntoView: () => Promise<void>;
};

/** Fingers on a touchpad move by less at once than a mouse's wheel, whose notch would be three days. */
const NOTCH = 50;

/** A wheel tells which day it stands at once it has rested for a while. */
const REST = 350;

/** Has the framework's wheels for days and hours also turn by keys and by a mouse, and say what they are. */
export class Wheels {
  /** When one of them has last moved. */
  private movedAt = -Infinity;

  constructor(private readonly translate: (phrase: string) => string) {}

  /** `confirm` runs at Enter. */
  prepare(picker: HTMLIonDatetimeElement, confirm: () => void): void {
    const wheels = [...(picker.shadowRoot?.querySelectorAll('ion-picker-column') ?? [])] as Wheel[];
    keepDay(wheels);
    for (const wheel of wheels) {
      wheel.shadowRoot?.addEventListener('scroll', () => (this.movedAt = performance.now()), true);
      // Of a shorter month, the day is not drawn yet when the framework reads it.
      wheel.addEventListener('focusin', () => {
        const slider = wheel.shadowRoot?.querySelector('[role=slider]');
        if (slider) slider.ariaValueText ||= wheel.querySelector('.option-active')?.textContent ?? '';
      });
      wheel.addEventListener('keydown', (event) => {
        if (event.key === 'Enter') confirm();
        else turn(wheel, event);
      });
      wheel.addEventListener('wheel', (event) => roll(wheel, event));
      // Still rolling, it would fall back from what is tapped.
      wheel.addEventListener('click', () => void wheel.scrollActiveItemIntoView());
      const name = names[wheel.getAttribute('aria-label') ?? ''];
      if (name) wheel.setAttribute('aria-label', this.translate(name));
    }
    wheels[0]?.shadowRoot?.querySelector<HTMLElement>('[role=slider]')?.focus();
  }

  /** Waits until they have told where they stand. */
  async rest(): Promise<void> {
    // After a halt, the next frame is the first to tell of a wheel that still rolls.
    do await new Promise((resolve) => requestAnimationFrame(resolve));
    while (performance.now() - this.movedAt < REST);
  }
}

/** A month without the chosen day changes it only for as long as it is on show. */
function keepDay(wheels: readonly Wheel[]): void {
  const day = wheels.find(({ classList }) => classList.contains('day-column'));
  if (!day) return;
  let chosen: Wheel['value'];
  for (const wheel of wheels)
    wheel.addEventListener('ionChange', () => (chosen = wheel === day ? undefined : (chosen ?? day.value)));
  const drawn = new MutationObserver(() => {
    if (chosen === undefined || chosen === day.value) return;
    const options = [...day.querySelectorAll('ion-picker-column-option')];
    if (options.some(({ value }) => value === chosen)) void day.setValue(chosen);
    // It is on its way to where this day stood among those of the month before.
    void day.scrollActiveItemIntoView();
  });
  // The framework marks the day that it draws as the active part.
  drawn.observe(day, { attributeFilter: ['part'], childList: true, subtree: true });
}

/** A day, month or year can be typed, as hours can by themselves. */
function turn(wheel: Wheel, event: KeyboardEvent): void {
  // The browser would scroll by a page of days.
  if (event.key === ' ') event.preventDefault();
  const options = [...wheel.querySelectorAll('ion-picker-column-option')];
  const current = options.find(({ value }) => value === wheel.value);
  const textOf = ({ value, textContent }: (typeof options)[0]) =>
    typeof value === 'number' && /\d/.test(event.key) ? `${value}` : textContent;
  const typed = wheel.numericInput ? undefined : typedOption(event, options, current, textOf);
  if (typed) void wheel.setValue(typed.value);
  // Still rolling when the next key comes, it would fall back to where it has just been.
  void wheel.scrollActiveItemIntoView();
}

function roll(wheel: Wheel, event: WheelEvent): void {
  if (Math.abs(event.deltaY) < NOTCH) return;
  event.preventDefault();
  const options = [...wheel.querySelectorAll('ion-picker-column-option')].filter(({ disabled }) => !disabled);
  const current = options.findIndex(({ value }) => value === wheel.value);
  void wheel.setValue(options.at(Math.max(current + Math.sign(event.deltaY), 0))?.value ?? wheel.value);
  void wheel.scrollActiveItemIntoView();
}
