import { hash, randomUUID } from 'node:crypto';
import type { FastifyReply, FastifyRequest } from 'fastify';
import type { Company } from './company.ts';

/** A signed address opens its file for this long. */
const SIGNATURE_LIFETIME_MS = 15 * 60_000;

/** Another number gives other variants of the same responses: `SANDBOX_SEED=1 npx playwright test`. */
const SEED = Number(process.env.SANDBOX_SEED ?? 0);

const isEmpty = (value: unknown): boolean =>
  value === undefined || value === null || value === '' || (Array.isArray(value) && !value.length);

/**
 * Writes responses with the variety of a real server, so that the app can't rely on more than it is promised:
 *
 * - Each response signs the addresses of stored files anew.
 * - An empty field is missing in one response, null in the next one, and sent as it is in the third.
 * - A change that has nothing to say gets the status 204, an empty text or "OK".
 *
 * The variant depends only on the seed, the call and how often it was made: a test gets the same responses in each run.
 */
export class Responses {
  private readonly company: Company;
  private readonly secret = randomUUID();
  /** How often each call was made. */
  private readonly counts = new Map<string, number>();
  private signedAt = 0;

  constructor(company: Company) {
    this.company = company;
  }

  /** Returns what Fastify sends in place of the record. */
  write(
    { method, routeOptions: { url = '' } }: FastifyRequest,
    reply: FastifyReply,
    record: unknown,
  ): unknown {
    if (typeof record === 'string') return record;
    const variant = this.nextVariant(method + url);
    if (method !== 'GET' && JSON.stringify(record ?? {}) === '{}') {
      if (variant === 0) reply.code(204);
      return ['', '', 'OK'][variant];
    }
    const text = this.json(record, variant);
    if (text !== undefined) reply.type('application/json; charset=utf-8');
    return text ?? null;
  }

  /** The record as JSON, or undefined if nothing is left of it. */
  json(record: unknown, variant = this.nextVariant('websocket')): string | undefined {
    // No two responses have the same signatures.
    const signedAt = (this.signedAt = Math.max(Date.now(), this.signedAt + 1));
    // The service desk hands back addresses as the app has written them, and some to which the app adds a query.
    const files = new RegExp(
      `${this.company.origin}/media/(?!storage/)[^/\\s"<>]+/[^\\s"<>]+(?<!\\?)(?![^\\s"<>])`,
      'g',
    );
    const sign = (address: string) => this.sign(address, signedAt);
    return JSON.stringify(record, function (this: unknown, _key, value: unknown) {
      // Among the plain values of a list, such as those of a chart, an empty one has its place.
      if (isEmpty(value) && !Array.isArray(this)) return [undefined, null, value][variant];
      return typeof value === 'string' ? value.replace(files, sign) : value;
    });
  }

  /** Adds to a file's address what opens it for some minutes. */
  sign(address: string, signedAt = Date.now()): string {
    const { pathname, search } = new URL(address, this.company.origin);
    const signature = this.signature(pathname + search, signedAt);
    return `${address}${search ? '&' : '?'}signature=${signature}`;
  }

  /** Whether the address of a file has a signature that is still valid. */
  isSigned(address: string): boolean {
    const [path, signature = ''] = address.split(/[?&]signature=/);
    const signedAt = parseInt(signature, 36);
    return Date.now() - signedAt < SIGNATURE_LIFETIME_MS && signature === this.signature(path, signedAt);
  }

  private signature(path: string, signedAt: number): string {
    return `${signedAt.toString(36)}-${hash('sha256', path + signedAt + this.secret).slice(0, 16)}`;
  }

  private nextVariant(call: string): number {
    const count = this.counts.get(call) ?? 0;
    this.counts.set(call, count + 1);
    return (SEED + call.length + count) % 3;
  }
}

/** Signatures end after some minutes: what is stored here has addresses without them. */
export const withoutSignatures = (text: string): string =>
  text.replace(/[?&]signature=\w+-[0-9a-f]{16}/g, '');
