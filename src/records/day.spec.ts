import { expect, it } from 'vitest';
import { toDay, toServerDay } from './day';

it('brings a calendar day back as the same day, in whatever form the server keeps it', () => {
  const sent = toServerDay('2024-02-29') ?? '';
  for (const kept of [sent, new Date(sent).getTime(), new Date(sent).toISOString(), '2024-02-29'])
    expect(toDay(kept)).toBe('2024-02-29');
  expect(toServerDay(toDay(null))).toBeNull();
});
