/**
 * Returns undefined unless the id is a whole number. Links, notifications and scanned codes may contain any text as an
 * id.
 */
export function parseRecordId(id: unknown): number | undefined {
  const text = typeof id === 'number' || typeof id === 'string' ? String(id) : '';
  return /^\d{1,15}$/.test(text) ? Number(text) : undefined;
}
