import { expect, it } from 'vitest';
import { dayForServer, dayOf } from './day';

it('brings a calendar day back as the same day, in whatever form the server keeps it', () => {
  const sent = dayForServer('2024-02-29') ?? '';
  for (const kept of [sent, new Date(sent).getTime(), new Date(sent).toISOString(), '2024-02-29'])
    expect(dayOf(kept)).toBe('2024-02-29');
  expect(dayForServer(dayOf(null))).toBeNull();
});
