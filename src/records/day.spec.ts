import { expect, it } from 'vitest';
import { toServerDateFormat, toYearMonthDay } from './day';

it('a date keeps its calendar day when the server returns it in another format', () => {
  const sent = toServerDateFormat('2024-02-29') ?? '';
  for (const kept of [sent, new Date(sent).getTime(), new Date(sent).toISOString(), '2024-02-29'])
    expect(toYearMonthDay(kept)).toBe('2024-02-29');
  expect(toServerDateFormat(toYearMonthDay(null))).toBeNull();
});
