/**
 * Returns the id if it is a whole number, otherwise undefined. Ids from links, notices and scanned codes may contain
 * anything.
 */
export function parseId(id: unknown): number | undefined {
  const text = typeof id === 'number' || typeof id === 'string' ? String(id) : '';
  return /^\d{1,15}$/.test(text) ? Number(text) : undefined;
}
