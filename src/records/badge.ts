import { parseId } from './parse-id';

/** What the QR code of a person's badge says. Anybody can print one: who it is, only the server knows. */
export interface QrBadgePayload {
  id: number | string;
  name?: string | null;
  company?: string | null;
  email?: string | null;
  photoS3?: string | null;
}

/** The badge in a scanned text; any other code is none. */
export function readBadge(text: string): QrBadgePayload | undefined {
  let badge: Partial<Record<keyof QrBadgePayload, unknown>> | null;
  try {
    badge = JSON.parse(text) as typeof badge;
  } catch {
    return undefined;
  }
  if (!badge || parseId(badge.id) === undefined) return undefined;
  const texts = [badge.name, badge.company, badge.email, badge.photoS3];
  return texts.every((text) => text == null || typeof text === 'string')
    ? (badge as QrBadgePayload)
    : undefined;
}
