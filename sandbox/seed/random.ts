/**
 * The generator makes random choices for the example data. The same seed always leads to the same choices, so the
 * sandbox has the same people and content after each start.
 */
export function createRandomGenerator(seed: number) {
  let state = seed;
  const next = () => {
    state = (state + 0x6d2b79f5) | 0;
    let mixed = Math.imul(state ^ (state >>> 15), 1 | state);
    mixed = (mixed + Math.imul(mixed ^ (mixed >>> 7), 61 | mixed)) ^ mixed;
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 2 ** 32;
  };
  const number = (below: number) => Math.floor(next() * below);
  const pick = <Item>(items: readonly Item[]): Item => items[number(items.length)];
  return { number, pick };
}
