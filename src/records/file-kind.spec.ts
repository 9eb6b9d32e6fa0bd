import { expect, it } from 'vitest';
import { getFileKind } from './file-kind';

it.each([
  [{ type: 'image/heic', name: 'blob' }, 'image'],
  [{ type: 'application/pdf', name: 'foto.jpg' }, 'document'],
  [{ type: '', name: 'VID_01.MOV' }, 'video'],
  [{ type: 'application/octet-stream', name: 'recado.m4a' }, 'audio'],
  [{ type: 'image/png', name: 'clip.mp4' }, 'image'],
  [{ type: '', name: 'movimento.jpg' }, 'image'],
  [{ type: '', name: 'praia.avif' }, 'image'],
  [{ name: '.png' }, 'document'],
  [{ name: 'sem ponto' }, 'document'],
])('the kind of the file %j is "%s"', (file, kind) => {
  expect(getFileKind(file)).toBe(kind);
});
