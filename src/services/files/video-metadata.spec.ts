import { expect, it } from 'vitest';
import { overwriteVideoMetadata } from './video-metadata';

const letters = (text: string) => [...text].map((letter) => letter.charCodeAt(0));
const unit = (...bytes: number[]) => [0, 0, 0, bytes.length, ...bytes];

it('overwriteVideoMetadata replaces personal data between the frames of a video, and keeps the frames', () => {
  const picture = unit(0x65, 5, 3, 0, 0, 3, 1);
  const note = [5, 9, ...letters('Ana Souza')];
  // The length of 6 does not count the 3 after two zeros, because this 3 belongs to the file format.
  const spread = [4, 6, 65, 0, 0, 3, 1, 66, 67];
  const timing = [1, 2, 65, 66];
  const video = Uint8Array.from([...unit(6, ...note, ...spread, ...timing, 0x80), ...picture]);
  overwriteVideoMetadata(video, 'avc', 4);
  const blank = (count: number) => Array.from({ length: count }, () => 0xff);
  expect([...video]).toEqual([
    ...unit(6, 5, 9, ...blank(9), 4, 6, 0xff, 0, 0, 3, ...blank(3), ...timing, 0x80),
    ...picture,
  ]);
  const hevcVideo = Uint8Array.from(unit(39 << 1, 1, ...note, 0x80));
  overwriteVideoMetadata(hevcVideo, 'hevc', 4);
  expect([...hevcVideo]).toEqual(unit(39 << 1, 1, 5, 9, ...blank(9), 0x80));
});
