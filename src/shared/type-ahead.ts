/** So long may the letters of one text be apart, in milliseconds. */
const PAUSE = 1000;
let typed = '';
let typedAt = -Infinity;
let list: Element | null | undefined;

export const plain = (text = ''): string => text.normalize('NFD').replace(/\p{M}/gu, '').toLowerCase();

/** The next option that begins with what the keys have typed so far. */
export function typedOption<Option extends Element>(
  { key, timeStamp, ctrlKey, metaKey, altKey }: KeyboardEvent,
  options: readonly Option[],
  current?: Option,
): Option | undefined {
  const here = options.at(0)?.parentElement;
  const isSameText = timeStamp - typedAt < PAUSE && list === here;
  // By itself, a space chooses.
  if (key.length > 1 || (key === ' ' && !isSameText) || ctrlKey || metaKey || altKey) return undefined;
  typed = isSameText ? typed + plain(key) : plain(key);
  [typedAt, list] = [timeStamp, here];
  // Among several letters, each may still mean the option that the ones before have found.
  const start = options.findIndex((option) => option === current) + (typed.length > 1 ? 0 : 1);
  const all = [...options.slice(Math.max(start, 0)), ...options];
  return all.find(({ textContent }) => plain(textContent).trim().startsWith(typed));
}
