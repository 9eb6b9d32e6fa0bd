/** The id if it is a whole number; ids from links, notices and scans may be anything. */
export function parseId(id: unknown): number | undefined {
  const text = typeof id === 'number' || typeof id === 'string' ? String(id) : '';
  return /^\d{1,15}$/.test(text) ? Number(text) : undefined;
}
