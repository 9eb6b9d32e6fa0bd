import { hash, randomUUID } from 'node:crypto';
import type { FastifyReply, FastifyRequest } from 'fastify';
import type { Company } from './company.ts';

/** A signed address opens its file for this long. */
const URL_SIGNATURE_LIFETIME_MS = 15 * 60_000;

/** With another number, tests get other variants of the same responses: `SANDBOX_SEED=1 npx playwright test`. */
const RESPONSE_VARIANT_SEED = Number(process.env.SANDBOX_SEED ?? 0);

const isEmptyField = (value: unknown): boolean =>
  value === undefined || value === null || value === '' || (Array.isArray(value) && !value.length);

/**
 * Varies responses as real servers do, so that the app can't rely on more than the server guarantees:
 *
 * - Each response signs the addresses of stored files with a new signature.
 * - An empty field is missing in one response, null in the next, and sent as it is in the third.
 * - A change without a result returns the status 204, an empty text or "OK".
 *
 * The variant depends only on the seed, the call and the number of earlier calls. So a test gets the same responses in
 * each run.
 */
export class ResponseWriter {
  private readonly company: Company;
  private readonly secret = randomUUID();
  /** How often each API call has been received since the start. */
  private readonly callCounts = new Map<string, number>();
  private urlsLastSignedAt = 0;

  constructor(company: Company) {
    this.company = company;
  }

  /** Turns the result of a server call into the body of the response. */
  write(
    { method, routeOptions: { url = '' } }: FastifyRequest,
    reply: FastifyReply,
    record: unknown,
  ): unknown {
    if (typeof record === 'string') return record;
    const variant = this.getNextResponseVariant(method + url);
    if (method !== 'GET' && JSON.stringify(record ?? {}) === '{}') {
      if (variant === 0) reply.code(204);
      return ['', '', 'OK'][variant];
    }
    const text = this.toJsonWithSignedUrls(record, variant);
    if (text !== undefined) reply.type('application/json; charset=utf-8');
    return text ?? null;
  }

  /**
   * Converts the record to JSON and signs the addresses of files. The result can be undefined if the record is empty.
   */
  toJsonWithSignedUrls(
    record: unknown,
    variant = this.getNextResponseVariant('websocket'),
  ): string | undefined {
    // The timestamp is part of the signature. It always increases, so no two responses have the same signatures.
    const signedAt = (this.urlsLastSignedAt = Math.max(Date.now(), this.urlsLastSignedAt + 1));
    // The files of the service desk open without a signature. Their addresses begin with "/media/storage/", or end in
    // "?" because the app adds a query to them.
    const files = new RegExp(
      `${this.company.origin}/media/(?!storage/)[^/\\s"<>]+/[^\\s"<>]+(?<!\\?)(?![^\\s"<>])`,
      'g',
    );
    const sign = (address: string) => this.addSignatureToUrl(address, signedAt);
    return JSON.stringify(record, function (this: unknown, _key, value: unknown) {
      // Values in a list, such as those of a chart, keep their position, even if they are empty.
      if (isEmptyField(value) && !Array.isArray(this)) return [undefined, null, value][variant];
      return typeof value === 'string' ? value.replace(files, sign) : value;
    });
  }

  /** Signs the address of a file. The signed address opens the file until the signature expires. */
  addSignatureToUrl(address: string, signedAt = Date.now()): string {
    const { pathname, search } = new URL(address, this.company.origin);
    const signature = this.createUrlSignature(pathname + search, signedAt);
    return `${address}${search ? '&' : '?'}signature=${signature}`;
  }

  hasValidSignature(address: string): boolean {
    const [path, signature = ''] = address.split(/[?&]signature=/);
    const signedAt = parseInt(signature, 36);
    return (
      Date.now() - signedAt < URL_SIGNATURE_LIFETIME_MS &&
      signature === this.createUrlSignature(path, signedAt)
    );
  }

  private createUrlSignature(path: string, signedAt: number): string {
    return `${signedAt.toString(36)}-${hash('sha256', path + signedAt + this.secret).slice(0, 16)}`;
  }

  /** Returns 0, 1 or 2: the way in which the next response to the call represents empty values. */
  private getNextResponseVariant(call: string): number {
    const count = this.callCounts.get(call) ?? 0;
    this.callCounts.set(call, count + 1);
    return (RESPONSE_VARIANT_SEED + call.length + count) % 3;
  }
}

/** Removes signatures before addresses are stored, because signatures expire. */
export const removeUrlSignatures = (text: string): string =>
  text.replace(/[?&]signature=\w+-[0-9a-f]{16}/g, '');
