import { isVideo } from './camera';

it.each([
  ['video/quicktime', 'a', true],
  ['image/jpeg', 'removido.mov.jpg', false],
  ['image/png', 'clip.mp4', false],
  ['', 'CLIP.MP4', true],
  ['application/octet-stream', 'ferias.MoV', true],
  ['', 'movimento.jpg', false],
])('a file of the type "%s" named %s: a video? %s', (type, name, expected) => {
  expect(isVideo({ type, name })).toBe(expected);
});
