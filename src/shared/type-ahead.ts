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
  const here = options.at(0)?.parentElement;
  const isSameText = timeStamp - typedAt < PAUSE && list === here;
  // A space that does not continue a search text selects the current option.
  if (key.length > 1 || (key === ' ' && !isSameText) || ctrlKey || metaKey || altKey) return undefined;
  typed = isSameText ? typed + plain(key) : plain(key);
  [typedAt, list] = [timeStamp, here];
  // The current option may still match a text of several letters. A single letter begins the search at the next option.
  const start = options.findIndex((option) => option === current) + (typed.length > 1 ? 0 : 1);
  const all = [...options.slice(Math.max(start, 0)), ...options];
  return all.find(({ textContent }) => plain(textContent).trim().startsWith(typed));
}
