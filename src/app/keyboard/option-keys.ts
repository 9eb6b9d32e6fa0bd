import { findOptionByTypedLetters } from '../../shared/type-ahead';
import { isDisplayed } from './tab-stops';

const OPTION_SELECTOR = 'ion-select-popover ion-radio, ion-action-sheet button, ion-alert [role="radio"]';
/** The number of options that PageUp and PageDown skip. */
const OPTIONS_PER_PAGE_UP_OR_DOWN = 8;

/**
 * Moves through the options of selects, action sheets and alerts with the arrow keys, Home, End, PageUp, PageDown and
 * letters. Ionic supports only some of these keys.
 */
export function focusOptionForPressedKey(event: KeyboardEvent): void {
  const target = event.target as Element;
  const list = target.closest('ion-select-popover, ion-action-sheet, ion-alert');
  const options = [...(list?.querySelectorAll<HTMLElement>(OPTION_SELECTOR) ?? [])].filter(isDisplayed);
  // Without this, the browser would also scroll the list.
  if (options.length && event.key.startsWith('Arrow')) event.preventDefault();
  const currentIndex = options.findIndex((option) => option.contains(target));
  if (!options.length || (currentIndex < 0 && target.matches('button, input'))) return;
  // A space that the user holds for long must not choose an option while letters search the list.
  if (event.key === ' ' && event.repeat) {
    event.preventDefault();
    event.stopImmediatePropagation();
    return;
  }
  const lastIndex = options.length - 1;
  const nextIndex = {
    Home: 0,
    End: lastIndex,
    PageUp: Math.max(currentIndex - OPTIONS_PER_PAGE_UP_OR_DOWN, 0),
    PageDown: Math.min(currentIndex + OPTIONS_PER_PAGE_UP_OR_DOWN, lastIndex),
    ...(list?.matches('ion-action-sheet, ion-alert') && {
      ArrowUp: currentIndex > 0 ? currentIndex - 1 : lastIndex,
      ArrowDown: currentIndex < lastIndex ? currentIndex + 1 : 0,
    }),
  }[event.key];
  const nextOption =
    nextIndex === undefined
      ? findOptionByTypedLetters(event, options, options[currentIndex])
      : options[nextIndex];
  if (!nextOption) return;
  event.preventDefault();
  event.stopImmediatePropagation();
  if (event.key === ' ') ignoreReleaseOfSpace();
  nextOption.focus();
  // In an alert, moving to a radio button selects it. The alert's buttons then confirm the choice.
  if (nextOption.matches('ion-alert [aria-checked="false"]')) nextOption.click();
}

/** Ionic closes the list when the space key is released. A space between typed letters must not do that. */
function ignoreReleaseOfSpace(): void {
  const onKeyReleased = (event: KeyboardEvent) => {
    if (event.key !== ' ') return;
    event.preventDefault();
    event.stopImmediatePropagation();
    removeEventListener('keyup', onKeyReleased, true);
  };
  addEventListener('keyup', onKeyReleased, true);
}
