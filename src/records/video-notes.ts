type Codec = 'avc' | 'hevc';

/** Whether the unit contains metadata instead of a frame. Cameras store the place and their serial number there. */
const isNotes = (start: number, codec: Codec): boolean =>
  codec === 'avc' ? (start & 0x1f) === 6 : [39, 40].includes((start >> 1) & 0x3f);

/** Types of metadata with arbitrary content. All other types tell the player how to display the frames. */
const FREE = [4, 5];

/**
 * Clears the metadata between the frames of an encoded video. The video consists of units, and each unit begins with
 * its length in `head` bytes.
 */
export function clearNotes(pictures: Uint8Array, codec: Codec, head: number): void {
  for (let at = 0; at + head < pictures.length;) {
    const length = pictures.subarray(at, (at += head)).reduce((sum, byte) => 256 * sum + byte, 0);
    const unit = pictures.subarray(at, (at += length));
    if (isNotes(unit[0], codec)) clear(unit.subarray(codec === 'avc' ? 1 : 2));
  }
}

/**
 * Overwrites the content of the metadata. The lengths and zeros stay, because the positions of the escape bytes depend
 * on them.
 */
function clear(notes: Uint8Array): void {
  let at = 0;
  let zeros = 0;
  const next = (): number => {
    // A 3 after two zeros is an escape byte: it prevents the content from looking like the start of a unit.
    if (zeros >= 2 && notes[at] === 3) [at, zeros] = [at + 1, 0];
    zeros = notes[at] ? 0 : zeros + 1;
    return at++;
  };
  const sum = (): number => {
    const byte = notes[next()];
    return byte === 0xff ? byte + sum() : byte;
  };
  // The last byte marks the end of the unit.
  while (at < notes.length - 1) {
    const isFree = FREE.includes(sum());
    for (let left = sum(); left > 0 && at < notes.length; left--) {
      const byte = next();
      if (isFree && notes[byte]) notes[byte] = 0xff;
    }
  }
}
