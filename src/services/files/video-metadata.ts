type VideoCodec = 'avc' | 'hevc';

/**
 * Returns whether this part of the video contains metadata, such as the place and the camera's serial number, instead
 * of a frame.
 */
const isMetadataNalUnit = (firstByte: number, codec: VideoCodec): boolean =>
  codec === 'avc' ? (firstByte & 0x1f) === 6 : [39, 40].includes((firstByte >> 1) & 0x3f);

/** Types of metadata that may contain personal data. All other types only tell the player how to display the frames. */
const VIDEO_METADATA_TYPES_WITH_PERSONAL_DATA = [4, 5];

/**
 * Overwrites the metadata between the frames of a video. The video consists of units. Each unit begins with its length,
 * a number of `lengthFieldBytes` bytes.
 */
export function overwriteVideoMetadata(video: Uint8Array, codec: VideoCodec, lengthFieldBytes: number): void {
  for (let position = 0; position + lengthFieldBytes < video.length;) {
    const length = video
      .subarray(position, (position += lengthFieldBytes))
      .reduce((sum, byte) => 256 * sum + byte, 0);
    const unit = video.subarray(position, (position += length));
    if (isMetadataNalUnit(unit[0], codec))
      overwritePersonalDataInMetadata(unit.subarray(codec === 'avc' ? 1 : 2));
  }
}

/**
 * Overwrites the content of the metadata. The length of each entry and all zeros stay, because players need them to
 * read the video.
 */
function overwritePersonalDataInMetadata(metadata: Uint8Array): void {
  let position = 0;
  let zeroCount = 0;
  const skipByte = (): number => {
    // A 3 after two zeros belongs to the file format and not to the content, so it is skipped.
    if (zeroCount >= 2 && metadata[position] === 3) [position, zeroCount] = [position + 1, 0];
    zeroCount = metadata[position] ? 0 : zeroCount + 1;
    return position++;
  };
  const readNumber = (): number => {
    const byte = metadata[skipByte()];
    return byte === 0xff ? byte + readNumber() : byte;
  };
  // The last byte is only an end mark and contains no metadata.
  while (position < metadata.length - 1) {
    const hasFreeContent = VIDEO_METADATA_TYPES_WITH_PERSONAL_DATA.includes(readNumber());
    for (let remaining = readNumber(); remaining > 0 && position < metadata.length; remaining--) {
      const index = skipByte();
      if (hasFreeContent && metadata[index]) metadata[index] = 0xff;
    }
  }
}
