import { parseRecordId } from './parse-id';

/** The content of a badge's QR code. Anybody can print such a code, so only the server can confirm the person. */
export interface QrBadgePayload {
  id: number | string;
  name?: string | null;
  company?: string | null;
  email?: string | null;
  photoS3?: string | null;
}

/** Returns undefined if the scanned text is not a badge. */
export function parseBadgeQrCode(scannedText: string): QrBadgePayload | undefined {
  let badge: Partial<Record<keyof QrBadgePayload, unknown>> | null;
  try {
    badge = JSON.parse(scannedText) as typeof badge;
  } catch {
    return undefined;
  }
  if (!badge || parseRecordId(badge.id) === undefined) return undefined;
  const texts = [badge.name, badge.company, badge.email, badge.photoS3];
  return texts.every((text) => text == null || typeof text === 'string')
    ? (badge as QrBadgePayload)
    : undefined;
}
