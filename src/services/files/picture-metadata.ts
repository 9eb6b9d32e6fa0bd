/** Thrown if a picture is damaged or has another format. */
class UnreadablePictureError extends Error {}

class ByteReader {
  private nextByteIndex = 0;
  private readonly view: DataView;

  constructor(private readonly bytes: Uint8Array) {
    this.view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);
  }

  get isAtEnd(): boolean {
    return this.nextByteIndex >= this.bytes.length;
  }

  readBytes(byteCount: number): Uint8Array {
    if (this.nextByteIndex + byteCount > this.bytes.length) throw new UnreadablePictureError();
    return this.bytes.subarray(this.nextByteIndex, (this.nextByteIndex += byteCount));
  }

  readByte(): number {
    return this.readBytes(1)[0];
  }

  readText(byteCount: number): string {
    return String.fromCharCode(...this.readBytes(byteCount));
  }

  readFourByteSize(): number {
    this.readBytes(4);
    return this.view.getUint32(this.nextByteIndex - 4, true);
  }

  getBytesOfPart(readPart: () => void): Uint8Array {
    const start = this.nextByteIndex;
    readPart();
    return this.bytes.subarray(start, this.nextByteIndex);
  }
}

const joinByteArrays = (parts: readonly Uint8Array[]): Uint8Array<ArrayBuffer> => {
  const joined = new Uint8Array(parts.reduce((sum, { length }) => sum + length, 0));
  let position = 0;
  for (const part of parts) {
    joined.set(part, position);
    position += part.length;
  }
  return joined;
};

/** Returns the size of the colour table in bytes, or 0 if `paletteFlags` says that the picture has none. */
const getGifPaletteByteCount = (paletteFlags: number): number =>
  paletteFlags & 0x80 ? 3 * 2 ** ((paletteFlags & 7) + 1) : 0;

function removeGifMetadata(bytes: Uint8Array): Uint8Array<ArrayBuffer> {
  const file = new ByteReader(bytes);
  const skipBlocks = () => {
    for (let length = file.readByte(); length; length = file.readByte()) file.readBytes(length);
  };
  const parts = [file.getBytesOfPart(() => file.readBytes(getGifPaletteByteCount(file.readBytes(13)[10])))];
  while (!file.isAtEnd) {
    const kind = file.readByte();
    if (kind === 0x3b) break;
    if (kind === 0x2c) {
      const picture = file.getBytesOfPart(() => {
        file.readBytes(getGifPaletteByteCount(file.readBytes(9)[8]));
        file.readByte();
        skipBlocks();
      });
      parts.push(Uint8Array.of(kind), picture);
    } else if (kind === 0x21) {
      const label = file.readByte();
      const extension = file.getBytesOfPart(skipBlocks);
      const isLoop = label === 0xff && String.fromCharCode(...extension.subarray(1, 12)) === 'NETSCAPE2.0';
      if (label === 0xf9 && extension.length !== 6) throw new UnreadablePictureError();
      // Keeps only the data for the animation: the duration of each frame and the number of repetitions.
      if (label === 0xf9 || isLoop)
        parts.push(
          Uint8Array.of(kind, label),
          isLoop ? joinByteArrays([extension.subarray(0, 16), Uint8Array.of(0)]) : extension,
        );
    } else throw new UnreadablePictureError();
  }
  return joinByteArrays([...parts, Uint8Array.of(0x3b)]);
}

const WEBP_CHUNKS_TO_KEEP = new Set(['VP8X', 'ANIM', 'ANMF', 'ALPH', 'VP8 ', 'VP8L']);
/** The bits of a WebP header that announce a colour profile, EXIF data and XMP data. */
const WEBP_METADATA_FLAGS = 0x2c;

const sizeToFourBytes = (size: number): Uint8Array => new Uint8Array(Uint32Array.of(size).buffer);
const textToBytes = (text: string): Uint8Array => Uint8Array.from(text, (letter) => letter.charCodeAt(0));

function removeWebpMetadataChunks(bytes: Uint8Array): Uint8Array<ArrayBuffer> {
  const file = new ByteReader(bytes);
  const parts: Uint8Array[] = [];
  while (!file.isAtEnd) {
    const name = file.readText(4);
    const size = file.readFourByteSize();
    let content = file.readBytes(size).slice();
    if (size % 2 && !file.isAtEnd) file.readByte();
    if (!WEBP_CHUNKS_TO_KEEP.has(name)) continue;
    if (name === 'VP8X') content[0] &= ~WEBP_METADATA_FLAGS;
    if (name === 'ANMF')
      content = joinByteArrays([content.subarray(0, 16), removeWebpMetadataChunks(content.subarray(16))]);
    parts.push(
      textToBytes(name),
      sizeToFourBytes(content.length),
      content,
      new Uint8Array(content.length % 2),
    );
  }
  return joinByteArrays(parts);
}

function removeWebpMetadata(bytes: Uint8Array): Uint8Array<ArrayBuffer> {
  const file = new ByteReader(bytes);
  if (file.readText(4) !== 'RIFF') throw new UnreadablePictureError();
  const content = file.readBytes(file.readFourByteSize());
  if (String.fromCharCode(...content.subarray(0, 4)) !== 'WEBP') throw new UnreadablePictureError();
  const chunks = removeWebpMetadataChunks(content.subarray(4));
  return joinByteArrays([
    textToBytes('RIFF'),
    sizeToFourBytes(chunks.length + 4),
    textToBytes('WEBP'),
    chunks,
  ]);
}

/**
 * Removes metadata, such as comments, places and names, from a GIF or WebP, and keeps its animation. Returns undefined
 * if the file can't be read.
 */
export async function removePictureMetadata(picture: File): Promise<File | undefined> {
  const bytes = new Uint8Array(await picture.arrayBuffer());
  const isGif = /^GIF8[79]a/.test(String.fromCharCode(...bytes.subarray(0, 6)));
  try {
    return new File([isGif ? removeGifMetadata(bytes) : removeWebpMetadata(bytes)], picture.name, {
      type: isGif ? 'image/gif' : 'image/webp',
    });
  } catch (error) {
    if (error instanceof UnreadablePictureError) return undefined;
    throw error;
  }
}
