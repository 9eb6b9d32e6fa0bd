import { setTimeout as pause } from 'node:timers/promises';
import Type from 'typebox';
import type { Api } from './feature.ts';

/**
 * A simulated failure or delay of the server. It affects all requests whose method and path begin with `call`, for
 * example "GET /nuvra/timeline".
 */
const Fault = Type.Object({
  call: Type.Optional(Type.String()),
  /** The affected requests fail with this HTTP status. */
  status: Type.Optional(Type.Integer({ minimum: 400, maximum: 599 })),
  /** The affected requests are delayed by this many milliseconds. */
  delay: Type.Optional(Type.Number()),
  /** The number of requests that the fault affects. By default, it affects all of them. */
  times: Type.Optional(Type.Integer()),
  /**
   * For this many milliseconds after any user has changed data, the server returns data without this change: a GET
   * request gets the response that the same user got last for the same address. A fault with `behind` affects all calls
   * and can't have other effects.
   */
  behind: Type.Optional(Type.Number()),
});
type Fault = Type.Static<typeof Fault>;

/** Delays requests or lets them fail, to test the app with an unreliable server. */
export class Faults {
  private faults: (Fault & { held?: Promise<void> })[] = [];
  private staleResponsesAfterChangeMs = 0;
  /** The last response to each GET request, by the user and the address. */
  private readonly lastResponses = new Map<
    string,
    { status: number; body: string; outdatedSince?: number }
  >();

  addFault(fault: Fault): void {
    if (fault.behind === undefined) this.faults.push({ ...fault });
    else this.staleResponsesAfterChangeMs = fault.behind;
  }

  /** Delays the requests that the fault affects until the returned function is called. */
  delayRequestsUntilReleased(fault: Fault): () => void {
    let release = () => undefined as void;
    const held = new Promise<void>((resolve) => (release = resolve));
    this.faults.push({ ...fault, held });
    return release;
  }

  removeAllFaults(): void {
    this.faults = [];
    this.staleResponsesAfterChangeMs = 0;
  }

  registerFaultInjection(server: Api): void {
    server.addHook('onRequest', async (request, reply) => {
      const call = `${request.method} ${request.url.replace(/^\/api/, '')}`;
      const fault = this.faults.find((fault) => call.startsWith(fault.call ?? '') && fault.times !== 0);
      if (!fault) return;
      if (fault.times !== undefined) fault.times--;
      if (fault.delay) await pause(fault.delay);
      await fault.held;
      if (fault.status && request.headers.upgrade) {
        // The websocket is closed without an HTTP response. Otherwise it would stay half open, and the server could not
        // stop.
        request.raw.destroy();
        return reply.hijack();
      }
      if (fault.status) return reply.code(fault.status).send({ message: '' });
    });
    server.addHook('onSend', async (request, reply, payload) => {
      if (!this.staleResponsesAfterChangeMs || !request.url.startsWith('/api/')) return payload;
      const isRead = request.method === 'GET' && !request.url.startsWith('/api/nuvra/like');
      if (!isRead) {
        for (const response of this.lastResponses.values()) response.outdatedSince ??= Date.now();
        return payload;
      }
      if (typeof payload !== 'string') return payload;
      const key = `${request.user?.id} ${request.url}`;
      const earlier = this.lastResponses.get(key);
      if (earlier?.outdatedSince && Date.now() < earlier.outdatedSince + this.staleResponsesAfterChangeMs) {
        reply.code(earlier.status);
        return earlier.body;
      }
      this.lastResponses.set(key, { status: reply.statusCode, body: payload });
      return payload;
    });
    server.post('/sandbox/faults', { schema: { body: Fault } }, ({ body }) => {
      this.addFault(body);
      return this.faults;
    });
    server.delete('/sandbox/faults', () => {
      this.removeAllFaults();
      return this.faults;
    });
  }
}
