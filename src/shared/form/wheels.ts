import type {} from '@ionic/core';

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
    keepChoices(wheels);
    for (const wheel of wheels) {
      wheel.shadowRoot?.addEventListener('scroll', () => (this.movedAt = performance.now()), true);
      // Of a shorter month, the day is not drawn yet when the framework reads it.
      wheel.addEventListener('focusin', () => {
        const slider = wheel.shadowRoot?.querySelector('[role=slider]');
        if (slider) slider.ariaValueText ||= wheel.querySelector('.option-active')?.textContent ?? '';
      });
      wheel.addEventListener('keydown', (event) => {
        if (event.key === 'Enter') confirm();
        // The browser would scroll by a page of days.
        if (event.key === ' ') event.preventDefault();
        // If the wheel is still rolling at the next arrow key, it would fall back to where it was.
        void wheel.scrollActiveItemIntoView();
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

/** By wheel, what was chosen there last. */
const wanted = new WeakMap<Wheel, Wheel['value']>();

/** A year without the chosen month, and a month without the chosen day, change it only for as long as they are on show. */
function keepChoices(all: readonly Wheel[]): void {
  const wheels = all.filter(({ classList }) => /\b(day|month)-column/.test(classList.value));
  const keep = (wheel: Wheel) => wanted.set(wheel, wheel.value);
  for (const wheel of all)
    wheel.addEventListener('ionChange', () => {
      for (const other of wheels) if (other === wheel || !wanted.has(other)) keep(other);
    });
  for (const wheel of wheels) {
    const drawn = new MutationObserver(() => {
      const choice = wanted.get(wheel);
      if (choice === undefined || choice === wheel.value) return;
      const options = [...wheel.querySelectorAll('ion-picker-column-option')];
      if (options.some(({ value }) => value === choice)) void wheel.setValue(choice);
      // It is on its way to where this one stood among those before.
      void wheel.scrollActiveItemIntoView();
    });
    // The framework marks what it draws as chosen as the active part.
    drawn.observe(wheel, { attributeFilter: ['part'], childList: true, subtree: true });
  }
}

function roll(wheel: Wheel, event: WheelEvent): void {
  if (Math.abs(event.deltaY) < NOTCH) return;
  event.preventDefault();
  const options = [...wheel.querySelectorAll('ion-picker-column-option')].filter(({ disabled }) => !disabled);
  const current = options.findIndex(({ value }) => value === wheel.value);
  void wheel.setValue(options.at(Math.max(current + Math.sign(event.deltaY), 0))?.value ?? wheel.value);
  void wheel.scrollActiveItemIntoView();
}
