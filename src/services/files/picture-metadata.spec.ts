import { expect, it } from 'vitest';
import { removePictureMetadata } from './picture-metadata';

const letters = (text: string) => [...text].map((letter) => letter.charCodeAt(0));
const size = (length: number) => [length, 0, 0, 0];
const chunk = (name: string, content: number[]) => [
  ...letters(name),
  ...size(content.length),
  ...content,
  ...(content.length % 2 ? [0] : []),
];
const webp = (...chunks: number[][]) => chunk('RIFF', [...letters('WEBP'), ...chunks.flat()]);
const frame = Array.from({ length: 16 }, (_, i) => i);
const name = letters('Ana Souza');

const gifStart = [...letters('GIF89a'), 1, 0, 1, 0, 0x80, 0, 0, 1, 2, 3, 4, 5, 6];
const loop = [0x21, 0xff, 11, ...letters('NETSCAPE2.0'), 3, 1, 0, 0, 0];
const pause = [0x21, 0xf9, 4, 0, 10, 0, 0, 0];
const picture = [0x2c, 0, 0, 0, 0, 1, 0, 1, 0, 0, 2, 2, 0x44, 1, 0];

it.each([
  [
    'GIF',
    [
      ...gifStart,
      ...[0x21, 0xfe, 9, ...name, 0],
      ...loop,
      ...[0x21, 0xff, 11, ...letters('XMP DataXMP'), 9, ...name, 0],
      ...pause,
      ...picture,
      ...pause,
      ...picture,
      0x3b,
      ...name,
    ],
    [...gifStart, ...loop, ...pause, ...picture, ...pause, ...picture, 0x3b],
  ],
  [
    'WebP',
    [
      ...webp(
        chunk('VP8X', [0x2e, ...frame.slice(0, 9)]),
        chunk('ICCP', name),
        chunk('ANIM', frame.slice(0, 6)),
        chunk('ANMF', [...frame, ...chunk('VP8 ', [1, 2, 3]), ...chunk('note', name)]),
        chunk('EXIF', name),
      ),
      ...name,
    ],
    webp(
      chunk('VP8X', [0x02, ...frame.slice(0, 9)]),
      chunk('ANIM', frame.slice(0, 6)),
      chunk('ANMF', [...frame, ...chunk('VP8 ', [1, 2, 3])]),
    ),
  ],
])('the metadata of an animated %s is removed, and its frames stay unchanged', async (_kind, bytes, bare) => {
  const file = await removePictureMetadata(new File([Uint8Array.from(bytes)], 'a'));
  expect([...new Uint8Array(await file!.arrayBuffer())]).toEqual(bare);
});

it.each([[letters('GIF89a')], [letters('\xff\xd8\xff')], [[...gifStart, 0x2c, 1]]])(
  'removing the metadata of a damaged or unsupported picture returns no file',
  async (bytes) => {
    expect(await removePictureMetadata(new File([Uint8Array.from(bytes)], 'a.gif'))).toBeUndefined();
  },
);
