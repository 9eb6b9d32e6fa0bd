type Codec = 'avc' | 'hevc';

/** Where cameras put what is no picture, such as the place and their own number. */
const isNotes = (start: number, codec: Codec): boolean =>
  codec === 'avc' ? (start & 0x1f) === 6 : [39, 40].includes((start >> 1) & 0x3f);

/** Those of free content; all others tell the player how to show the pictures. */
const FREE = [4, 5];

/** Clears the notes that stand among the pictures of an encoded video. `head` is the size of each unit's length. */
export function clearNotes(pictures: Uint8Array, codec: Codec, head: number): void {
  for (let at = 0; at + head < pictures.length;) {
    const length = pictures.subarray(at, (at += head)).reduce((sum, byte) => 256 * sum + byte, 0);
    const unit = pictures.subarray(at, (at += length));
    if (isNotes(unit[0], codec)) clear(unit.subarray(codec === 'avc' ? 1 : 2));
  }
}

/** Their lengths stay, and so do zeros: on them depends which bytes count. */
function clear(notes: Uint8Array): void {
  let at = 0;
  let zeros = 0;
  const next = (): number => {
    // After two zeros a 3 only keeps them from looking like the start of a unit.
    if (zeros >= 2 && notes[at] === 3) [at, zeros] = [at + 1, 0];
    zeros = notes[at] ? 0 : zeros + 1;
    return at++;
  };
  const sum = (): number => {
    const byte = notes[next()];
    return byte === 0xff ? byte + sum() : byte;
  };
  // The last byte ends the unit.
  while (at < notes.length - 1) {
    const isFree = FREE.includes(sum());
    for (let left = sum(); left > 0 && at < notes.length; left--) {
      const byte = next();
      if (isFree && notes[byte]) notes[byte] = 0xff;
    }
  }
}
