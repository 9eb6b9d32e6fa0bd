/** If the user pauses for longer than this many milliseconds, the next letter begins a new search. */
const MAX_PAUSE_BETWEEN_LETTERS_MS = 1000;
let searchText = '';
let lastTypedAt = -Infinity;
/** The option that was focused after the last letter. If another option is focused now, a new search begins. */
let lastFocusedOption: Element | undefined;

export const removeAccentsAndCase = (text = ''): string =>
  text.normalize('NFD').replace(/\p{M}/gu, '').toLowerCase();

/** Finds the next option whose text begins with the letters that the user has typed. */
export function findOptionByTypedLetters<Option extends Element>(
  { key, timeStamp, ctrlKey, metaKey, altKey }: KeyboardEvent,
  options: readonly Option[],
  current?: Option,
): Option | undefined {
  const continuesText =
    timeStamp - lastTypedAt < MAX_PAUSE_BETWEEN_LETTERS_MS && lastFocusedOption === current;
  // If the user has just typed letters, a space belongs to the search text. Otherwise, a space selects the current
  // option.
  if (key.length > 1 || (key === ' ' && !continuesText) || ctrlKey || metaKey || altKey) return undefined;
  searchText = continuesText ? searchText + removeAccentsAndCase(key) : removeAccentsAndCase(key);
  lastTypedAt = timeStamp;
  // The first letter moves to the next matching option. After more letters, the current option may still match.
  const start = options.findIndex((option) => option === current) + (searchText.length > 1 ? 0 : 1);
  const candidates = [...options.slice(Math.max(start, 0)), ...options];
  const found = candidates.find(({ textContent }) =>
    removeAccentsAndCase(textContent).trim().startsWith(searchText),
  );
  lastFocusedOption = found ?? current;
  return found;
}
