/** So long may the letters of one text be apart, in milliseconds. */
const PAUSE = 1000;
let typed = '';
let typedAt = -Infinity;
let list: Element | null | undefined;

export const plain = (text = ''): string => text.normalize('NFD').replace(/\p{M}/gu, '').toLowerCase();

/** What the keys have typed so far, and the next option that begins with it; nothing for a key that types nothing. */
export function typedOption<Option extends Element>(
  { key, timeStamp, ctrlKey, metaKey, altKey }: KeyboardEvent,
  options: readonly Option[],
  current?: Option,
  textOf: (option: Option) => string = ({ textContent }) => textContent,
): { text: string; option?: Option } | undefined {
  const here = options.at(0)?.parentElement;
  const isSameText = timeStamp - typedAt < PAUSE && list === here;
  // By itself, a space chooses.
  if (key.length > 1 || (key === ' ' && !isSameText) || ctrlKey || metaKey || altKey) return undefined;
  typed = isSameText ? typed + plain(key) : plain(key);
  [typedAt, list] = [timeStamp, here];
  // Among several letters, each may still mean the option that the ones before have found.
  const start = options.findIndex((option) => option === current) + (typed.length > 1 ? 0 : 1);
  const all = [...options.slice(Math.max(start, 0)), ...options];
  const texts = all.map((option) => plain(textOf(option)).trim());
  const find = (text: string) => {
    // "2" means the second, though the 27th would come next.
    const index = texts.indexOf(text);
    return all[index < 0 ? texts.findIndex((other) => other.startsWith(text)) : index];
  };
  return { text: typed, option: find(typed) ?? find(typed.replace(/^0+(?=.)/, '')) };
}
