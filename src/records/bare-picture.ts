/** Thrown if a picture is damaged or has another format. */
class Unreadable extends Error {}

class Reader {
  private at = 0;
  private readonly view: DataView;

  constructor(private readonly bytes: Uint8Array) {
    this.view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);
  }

  get isAtEnd(): boolean {
    return this.at >= this.bytes.length;
  }

  take(length: number): Uint8Array {
    if (this.at + length > this.bytes.length) throw new Unreadable();
    return this.bytes.subarray(this.at, (this.at += length));
  }

  byte(): number {
    return this.take(1)[0];
  }

  text(length: number): string {
    return String.fromCharCode(...this.take(length));
  }

  size(): number {
    this.take(4);
    return this.view.getUint32(this.at - 4, true);
  }

  /** Runs `step`, and returns all bytes that it has read. */
  span(step: () => void): Uint8Array {
    const start = this.at;
    step();
    return this.bytes.subarray(start, this.at);
  }
}

const join = (parts: readonly Uint8Array[]): Uint8Array<ArrayBuffer> => {
  const joined = new Uint8Array(parts.reduce((sum, { length }) => sum + length, 0));
  let position = 0;
  for (const part of parts) {
    joined.set(part, position);
    position += part.length;
  }
  return joined;
};

/** Returns the size in bytes of the colour table that follows, or 0 if the flags say that there is none. */
const paletteSize = (flags: number): number => (flags & 0x80 ? 3 * 2 ** ((flags & 7) + 1) : 0);

function bareGif(bytes: Uint8Array): Uint8Array<ArrayBuffer> {
  const file = new Reader(bytes);
  const skipBlocks = () => {
    for (let length = file.byte(); length; length = file.byte()) file.take(length);
  };
  const parts = [file.span(() => file.take(paletteSize(file.take(13)[10])))];
  while (!file.isAtEnd) {
    const kind = file.byte();
    if (kind === 0x3b) break;
    if (kind === 0x2c) {
      const picture = file.span(() => {
        file.take(paletteSize(file.take(9)[8]));
        file.byte();
        skipBlocks();
      });
      parts.push(Uint8Array.of(kind), picture);
    } else if (kind === 0x21) {
      const label = file.byte();
      const extension = file.span(skipBlocks);
      const isLoop = label === 0xff && String.fromCharCode(...extension.subarray(1, 12)) === 'NETSCAPE2.0';
      if (label === 0xf9 && extension.length !== 6) throw new Unreadable();
      // These two extensions contain the duration of a frame and the number of repetitions.
      if (label === 0xf9 || isLoop)
        parts.push(
          Uint8Array.of(kind, label),
          isLoop ? join([extension.subarray(0, 16), Uint8Array.of(0)]) : extension,
        );
    } else throw new Unreadable();
  }
  return join([...parts, Uint8Array.of(0x3b)]);
}

const PICTURE_PARTS = new Set(['VP8X', 'ANIM', 'ANMF', 'ALPH', 'VP8 ', 'VP8L']);
/** The flags in a WebP header for a colour profile, EXIF and XMP data, all of which are removed. */
const EXTRAS = 0x2c;

const sizeBytes = (size: number): Uint8Array => new Uint8Array(Uint32Array.of(size).buffer);
const textBytes = (text: string): Uint8Array => Uint8Array.from(text, (letter) => letter.charCodeAt(0));

function bareChunks(bytes: Uint8Array): Uint8Array<ArrayBuffer> {
  const file = new Reader(bytes);
  const parts: Uint8Array[] = [];
  while (!file.isAtEnd) {
    const name = file.text(4);
    const size = file.size();
    let content = file.take(size).slice();
    if (size % 2 && !file.isAtEnd) file.byte();
    if (!PICTURE_PARTS.has(name)) continue;
    if (name === 'VP8X') content[0] &= ~EXTRAS;
    if (name === 'ANMF') content = join([content.subarray(0, 16), bareChunks(content.subarray(16))]);
    parts.push(textBytes(name), sizeBytes(content.length), content, new Uint8Array(content.length % 2));
  }
  return join(parts);
}

function bareWebp(bytes: Uint8Array): Uint8Array<ArrayBuffer> {
  const file = new Reader(bytes);
  if (file.text(4) !== 'RIFF') throw new Unreadable();
  const content = file.take(file.size());
  if (String.fromCharCode(...content.subarray(0, 4)) !== 'WEBP') throw new Unreadable();
  const chunks = bareChunks(content.subarray(4));
  return join([textBytes('RIFF'), sizeBytes(chunks.length + 4), textBytes('WEBP'), chunks]);
}

/**
 * Removes metadata, such as comments, places and names, from a GIF or WebP, and keeps its animation. Returns undefined
 * if the file can't be read.
 */
export async function barePicture(picture: File): Promise<File | undefined> {
  const bytes = new Uint8Array(await picture.arrayBuffer());
  const isGif = /^GIF8[79]a/.test(String.fromCharCode(...bytes.subarray(0, 6)));
  try {
    return new File([isGif ? bareGif(bytes) : bareWebp(bytes)], picture.name, {
      type: isGif ? 'image/gif' : 'image/webp',
    });
  } catch (error) {
    if (error instanceof Unreadable) return undefined;
    throw error;
  }
}
