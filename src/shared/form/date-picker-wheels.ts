import type {} from '@ionic/core';

/** Ionic names its wheels only in English. */
const WHEEL_LABELS: Record<string, string | undefined> = {
  'Select a date': 'Data',
  'Select a day': 'Dia',
  'Select a month': 'Mês',
  'Select a year': 'Ano',
  'Select an hour': 'Hora',
  'Select a minute': 'Minuto',
};

/** Methods that Ionic's date picker calls on its wheels. They are not part of the public types. */
type PickerWheel = HTMLIonPickerColumnElement & {
  setValue: (value: unknown) => Promise<void>;
  scrollActiveItemIntoView: () => Promise<void>;
};

/**
 * The smallest scroll distance that turns a wheel, in pixels. A touchpad sends many smaller ones, which the browser
 * scrolls smoothly itself.
 */
const MIN_WHEEL_DELTA_PX = 50;

/** A wheel reports its new value when it has not moved for about this time, in milliseconds. */
const REPORT_DELAY_MS = 350;

/** Makes the wheels of Ionic's date picker work with the keyboard and the mouse, and translates their labels. */
export class DatePickerWheels {
  /** The time at which a wheel has last moved. */
  private lastMovedAt = -Infinity;

  constructor(private readonly translate: (phrase: string) => string) {}

  /** Prepares an open picker. Pressing Enter on a wheel calls `confirm`. */
  preparePicker(picker: HTMLIonDatetimeElement, confirm: () => void): void {
    const wheels = [...(picker.shadowRoot?.querySelectorAll('ion-picker-column') ?? [])] as PickerWheel[];
    restoreChosenValues(wheels);
    for (const wheel of wheels) {
      wheel.shadowRoot?.addEventListener('scroll', () => (this.lastMovedAt = performance.now()), true);
      // In short months, Ionic reads the text of the selected day before it has drawn the day.
      wheel.addEventListener('focusin', () => {
        const slider = wheel.shadowRoot?.querySelector('[role=slider]');
        if (slider) slider.ariaValueText ||= wheel.querySelector('.option-active')?.textContent ?? '';
      });
      wheel.addEventListener('keydown', (event) => {
        if (event.key === 'Enter') confirm();
        // Without this, the space key would scroll the wheel by a page.
        if (event.key === ' ') event.preventDefault();
        // Stops the wheel at its new value. If it were still turning at the next key, it would fall back to the old one.
        void wheel.scrollActiveItemIntoView();
      });
      wheel.addEventListener('wheel', (event) => turnWheel(wheel, event));
      // Stops the wheel at the tapped value. If it were still turning, it would fall back to the old one.
      wheel.addEventListener('click', () => void wheel.scrollActiveItemIntoView());
      const name = WHEEL_LABELS[wheel.getAttribute('aria-label') ?? ''];
      if (name) wheel.setAttribute('aria-label', this.translate(name));
    }
    wheels[0]?.shadowRoot?.querySelector<HTMLElement>('[role=slider]')?.focus();
  }

  /** Waits until all wheels have stopped and reported their values. */
  async waitUntilStopped(): Promise<void> {
    // If the page was blocked, the scroll events of a moving wheel arrive only with the next frame.
    do await new Promise((resolve) => requestAnimationFrame(resolve));
    while (performance.now() - this.lastMovedAt < REPORT_DELAY_MS);
  }
}

/** The value that the user has last chosen on each wheel. */
const chosenValues = new WeakMap<PickerWheel, PickerWheel['value']>();

/**
 * Restores the chosen day and month. Ionic replaces them when the user passes a month without that day, or a year whose
 * allowed range lacks that month.
 */
function restoreChosenValues(allWheels: readonly PickerWheel[]): void {
  const dayAndMonthWheels = allWheels.filter(({ classList }) => /\b(day|month)-column/.test(classList.value));
  const rememberChoice = (wheel: PickerWheel) => chosenValues.set(wheel, wheel.value);
  for (const wheel of allWheels)
    wheel.addEventListener('ionChange', () => {
      for (const otherWheel of dayAndMonthWheels)
        if (otherWheel === wheel || !chosenValues.has(otherWheel)) rememberChoice(otherWheel);
    });
  for (const wheel of dayAndMonthWheels) {
    const redrawObserver = new MutationObserver(() => {
      const choice = chosenValues.get(wheel);
      if (choice === undefined || choice === wheel.value) return;
      const options = [...wheel.querySelectorAll('ion-picker-column-option')];
      if (options.some(({ value }) => value === choice)) void wheel.setValue(choice);
      // The wheel is still scrolling to the position that the value had among the old options.
      void wheel.scrollActiveItemIntoView();
    });
    // Ionic marks the selected option with the part "active".
    redrawObserver.observe(wheel, { attributeFilter: ['part'], childList: true, subtree: true });
  }
}

function turnWheel(wheel: PickerWheel, event: WheelEvent): void {
  if (Math.abs(event.deltaY) < MIN_WHEEL_DELTA_PX) return;
  event.preventDefault();
  const options = [...wheel.querySelectorAll('ion-picker-column-option')].filter(({ disabled }) => !disabled);
  const selectedIndex = options.findIndex(({ value }) => value === wheel.value);
  void wheel.setValue(options.at(Math.max(selectedIndex + Math.sign(event.deltaY), 0))?.value ?? wheel.value);
  void wheel.scrollActiveItemIntoView();
}
