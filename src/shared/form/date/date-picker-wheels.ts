import type {} from '@ionic/core';

/** The labels of the wheels in Ionic's date picker. Ionic provides them only in English. */
const WHEEL_LABELS: Record<string, string | undefined> = {
  'Select a date': 'Data',
  'Select a day': 'Dia',
  'Select a month': 'Mês',
  'Select a year': 'Ano',
  'Select an hour': 'Hora',
  'Select a minute': 'Minuto',
};

/** Methods of Ionic's picker wheels that are missing in Ionic's public types. */
type PickerWheel = HTMLIonPickerColumnElement & {
  setValue: (value: unknown) => Promise<void>;
  scrollActiveItemIntoView: () => Promise<void>;
};

/**
 * If the user scrolls at least this far with the mouse, the date picker's wheel turns by exactly one option. Smaller
 * movements, such as those of a touchpad, are left to the browser.
 */
const MIN_SCROLL_TO_TURN_WHEEL_PX = 50;

/** Ionic's date picker updates its date when its wheels have stood still for about this time. */
const DATE_UPDATE_DELAY_AFTER_WHEEL_STOP_MS = 350;

/** Makes the wheels of Ionic's date picker usable with keyboard and mouse, and translates their labels. */
export class DatePickerWheels {
  private lastWheelMovementAt = -Infinity;

  constructor(private readonly translate: (phrase: string) => string) {}

  /** Call this method when the picker has opened. Pressing Enter on a wheel calls `confirm`. */
  enableKeyboardAndMouseOnWheels(picker: HTMLIonDatetimeElement, confirm: () => void): void {
    const wheels = [...(picker.shadowRoot?.querySelectorAll('ion-picker-column') ?? [])] as PickerWheel[];
    restoreChosenWheelValues(wheels);
    for (const wheel of wheels) {
      wheel.shadowRoot?.addEventListener(
        'scroll',
        () => (this.lastWheelMovementAt = performance.now()),
        true,
      );
      // In short months, Ionic may not tell screen readers which day is selected.
      wheel.addEventListener('focusin', () => {
        const slider = wheel.shadowRoot?.querySelector('[role=slider]');
        if (slider) slider.ariaValueText ||= wheel.querySelector('.option-active')?.textContent ?? '';
      });
      wheel.addEventListener('keydown', (event) => {
        if (event.key === 'Enter') confirm();
        // Prevents the space key from scrolling the wheel.
        if (event.key === ' ') event.preventDefault();
        // Stops the wheel at its new value. The next key press would reset a wheel that is still turning.
        void wheel.scrollActiveItemIntoView();
      });
      wheel.addEventListener('wheel', (event) => turnWheelByMouseScroll(wheel, event));
      // Stops the wheel at the tapped value. A wheel that is still turning would return to its old value.
      wheel.addEventListener('click', () => void wheel.scrollActiveItemIntoView());
      const name = WHEEL_LABELS[wheel.getAttribute('aria-label') ?? ''];
      if (name) wheel.setAttribute('aria-label', this.translate(name));
    }
    wheels[0]?.shadowRoot?.querySelector<HTMLElement>('[role=slider]')?.focus();
  }

  /** Waits until the date picker's wheels have stopped, so that the picker has the final date. */
  async waitUntilWheelsStop(): Promise<void> {
    // Waits for the next frame first: if a wheel of the date picker has just begun to turn, the browser reports it only
    // then.
    do await new Promise((resolve) => requestAnimationFrame(resolve));
    while (performance.now() - this.lastWheelMovementAt < DATE_UPDATE_DELAY_AFTER_WHEEL_STOP_MS);
  }
}

/**
 * A wheel that has just turned returns to the value that it showed when it stopped. This may happen right after the
 * chosen value was restored, and is not the user's choice. So the chosen value is then restored again. Any other value
 * is a new choice of the user.
 */
const KEEP_RESTORED_VALUE_FOR_MS = 100;

/** The last value that the user has chosen on each wheel. */
const chosenValues = new WeakMap<PickerWheel, PickerWheel['value']>();

/**
 * Keeps the chosen day and month while the user turns the other wheels. Ionic replaces the day 31, for example, when
 * the user scrolls past April.
 */
function restoreChosenWheelValues(allWheels: readonly PickerWheel[]): void {
  const dayAndMonthWheels = allWheels.filter(({ classList }) => /\b(day|month)-column/.test(classList.value));
  const rememberChoice = (wheel: PickerWheel) => chosenValues.set(wheel, wheel.value);
  const restorations = new Map<PickerWheel, { replacedValue: PickerWheel['value']; endsAt: number }>();
  for (const wheel of allWheels)
    wheel.addEventListener('ionChange', () => {
      const { replacedValue, endsAt = 0 } = restorations.get(wheel) ?? {};
      if (wheel.value === replacedValue && performance.now() < endsAt) {
        // Ionic must handle this event first.
        queueMicrotask(() => void wheel.setValue(chosenValues.get(wheel)));
        return;
      }
      for (const otherWheel of dayAndMonthWheels)
        if (otherWheel === wheel || !chosenValues.has(otherWheel)) rememberChoice(otherWheel);
    });
  for (const wheel of dayAndMonthWheels) {
    const redrawObserver = new MutationObserver(() => {
      const choice = chosenValues.get(wheel);
      if (choice === undefined || choice === wheel.value) return;
      const options = [...wheel.querySelectorAll('ion-picker-column-option')];
      if (options.some(({ value }) => value === choice)) {
        const endsAt = performance.now() + KEEP_RESTORED_VALUE_FOR_MS;
        restorations.set(wheel, { replacedValue: wheel.value, endsAt });
        void wheel.setValue(choice);
      }
      // Scrolls to the selected option, whose position has changed with the list of options.
      void wheel.scrollActiveItemIntoView();
    });
    // Ionic marks the selected option by its `part` attribute.
    redrawObserver.observe(wheel, { attributeFilter: ['part'], childList: true, subtree: true });
  }
}

function turnWheelByMouseScroll(wheel: PickerWheel, event: WheelEvent): void {
  if (Math.abs(event.deltaY) < MIN_SCROLL_TO_TURN_WHEEL_PX) return;
  event.preventDefault();
  const options = [...wheel.querySelectorAll('ion-picker-column-option')].filter(({ disabled }) => !disabled);
  const selectedIndex = options.findIndex(({ value }) => value === wheel.value);
  void wheel.setValue(options.at(Math.max(selectedIndex + Math.sign(event.deltaY), 0))?.value ?? wheel.value);
  void wheel.scrollActiveItemIntoView();
}
