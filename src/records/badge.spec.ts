import { expect, it } from 'vitest';
import { readBadge } from './badge';

it('QR codes that are not badges are rejected', () => {
  expect(readBadge('{"id": 12, "name": "Ana", "company": null}')).toMatchObject({ id: 12, name: 'Ana' });
  expect(readBadge('{"id": "12"}')).toEqual({ id: '12' });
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
    expect(readBadge(foreign), foreign).toBeUndefined();
});
