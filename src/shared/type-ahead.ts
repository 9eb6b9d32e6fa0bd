/** Letters that follow each other within this time belong to the same search text, in milliseconds. */
const PAUSE = 1000;
let typed = '';
let typedAt = -Infinity;
let list: Element | null | undefined;

export const plain = (text = ''): string => text.normalize('NFD').replace(/\p{M}/gu, '').toLowerCase();

/** Finds the next option that begins with the letters that the user has typed. */
export function typedOption<Option extends Element>(
  { key, timeStamp, ctrlKey, metaKey, altKey }: KeyboardEvent,
  options: readonly Option[],
  current?: Option,
): Option | undefined {
  const currentList = options.at(0)?.parentElement;
  const continuesText = timeStamp - typedAt < PAUSE && list === currentList;
  // A space that does not continue a search text selects the current option.
  if (key.length > 1 || (key === ' ' && !continuesText) || ctrlKey || metaKey || altKey) return undefined;
  typed = continuesText ? typed + plain(key) : plain(key);
  [typedAt, list] = [timeStamp, currentList];
  // The current option may still match a text of several letters. A single letter begins the search at the next option.
  const start = options.findIndex((option) => option === current) + (typed.length > 1 ? 0 : 1);
  const candidates = [...options.slice(Math.max(start, 0)), ...options];
  return candidates.find(({ textContent }) => plain(textContent).trim().startsWith(typed));
}
