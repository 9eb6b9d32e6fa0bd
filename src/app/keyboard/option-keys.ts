import { typedOption } from '../../shared/type-ahead';
import { isDrawn } from './tab-stops';

const OPTIONS = 'ion-select-popover ion-radio, ion-action-sheet button, ion-alert [role="radio"]';
/** So many options a page key passes. */
const PAGE = 8;

/** The framework's lists of choices know the arrows only, and its menus of actions no key at all. */
export function goToOption(event: KeyboardEvent): void {
  const target = event.target as Element;
  const list = target.closest('ion-select-popover, ion-action-sheet, ion-alert');
  const options = [...(list?.querySelectorAll<HTMLElement>(OPTIONS) ?? [])].filter(isDrawn);
  // The browser would scroll away from the option that the framework goes to.
  if (options.length && event.key.startsWith('Arrow')) event.preventDefault();
  const at = options.findIndex((option) => option.contains(target));
  if (!options.length || (at < 0 && target.matches('button, input'))) return;
  const last = options.length - 1;
  const index = {
    Home: 0,
    End: last,
    PageUp: Math.max(at - PAGE, 0),
    PageDown: Math.min(at + PAGE, last),
    ...(list?.matches('ion-action-sheet, ion-alert') && {
      ArrowUp: at > 0 ? at - 1 : last,
      ArrowDown: at < last ? at + 1 : 0,
    }),
  }[event.key];
  const next = index === undefined ? typedOption(event, options, options[at]) : options[index];
  if (!next) return;
  event.preventDefault();
  event.stopImmediatePropagation();
  next.focus();
  // Beside buttons that confirm it, an option is chosen at once.
  if (next.matches('ion-alert [aria-checked="false"]')) next.click();
}
