import { expect, it } from 'vitest';
import { parseBadgeQrCode } from './badge';

it('QR codes that are not badges are rejected', () => {
  expect(parseBadgeQrCode('{"id": 12, "name": "Ana", "company": null}')).toMatchObject({
    id: 12,
    name: 'Ana',
  });
  expect(parseBadgeQrCode('{"id": "12"}')).toEqual({ id: '12' });
  for (const foreign of [
    '',
    'https://example.com/12',
    '12',
    'null',
    '[]',
    '{}',
    '{"id": "../../../userdata"}',
    '{"id": 1.5}',
    '{"id": 12, "name": {"first": "Ana"}}',
  ])
    expect(parseBadgeQrCode(foreign), foreign).toBeUndefined();
});
