import { HttpErrorResponse } from '@angular/common/http';
import { inject, Service } from '@angular/core';
import { firstValueFrom, type Observable } from 'rxjs';
import { Overlays } from './overlays';
import { Messages } from './messages';

export type Outcome<Value> = { ok: true; value: Value } | { ok: false; error: unknown };

/** The text to show for a failure: a fixed phrase, or one chosen by what went wrong. */
type FailureText = string | ((error: unknown) => string);

/** Calls that expect text get the record of a failure as text too. */
function readBody(body: unknown): unknown {
  if (typeof body !== 'string') return body;
  try {
    return JSON.parse(body);
  } catch {
    return undefined;
  }
}

/** The server's own message where it sends one, else the phrase. */
export const serverMessageOr =
  (phrase: string) =>
  (error: unknown): string => {
    const body: unknown = error instanceof HttpErrorResponse ? readBody(error.error) : undefined;
    const message = body && typeof body === 'object' && 'message' in body ? body.message : undefined;
    return typeof message === 'string' && message ? message : phrase;
  };

const UNREACHABLE = [0, 502, 503, 504];

/** There was no answer, or only one from something that stands before the server. */
export const isUnreachable = (error: unknown): boolean =>
  error instanceof HttpErrorResponse && UNREACHABLE.includes(error.status);

/** What went wrong, as far as it is known: the connection, the server's own message, or the phrase. */
export const reasonOr =
  (phrase: string) =>
  (error: unknown): string =>
    isUnreachable(error) ? 'Erro de conexão. Cheque sua rede' : serverMessageOr(phrase)(error);

/** A quick answer needs no indicator. */
const BRIEF = 300;

/** After this long the user is told what the app is waiting for, and after this long they may go on without it. */
const SLOW = 8_000;
const STUCK = 30_000;

function swallow(event: Event): void {
  event.preventDefault();
  event.stopPropagation();
}

/** Runs a request behind a loading indicator that ends on every path, and tells the user of a failure. */
@Service()
export class Busy {
  private readonly overlays = inject(Overlays);
  private readonly messages = inject(Messages);

  async run<Value>(
    request: Observable<Value> | Promise<Value>,
    failure?: FailureText,
  ): Promise<Outcome<Value>> {
    // A second tap would send the request again.
    const covered = new AbortController();
    document.addEventListener('click', swallow, { capture: true, signal: covered.signal });
    let indicator: Promise<HTMLIonLoadingElement> | undefined;
    const waiting = [
      setTimeout(() => (indicator = this.show(covered)), BRIEF),
      setTimeout(() => void this.explain(indicator), SLOW),
      setTimeout(() => void this.release(indicator), STUCK),
    ];
    try {
      const value = await (request instanceof Promise
        ? request
        : firstValueFrom(request, { defaultValue: undefined as Value }));
      return { ok: true, value };
    } catch (error) {
      const phrase = typeof failure === 'function' ? failure(error) : failure;
      if (phrase) void this.messages.presentToast(phrase, 'danger');
      return { ok: false, error };
    } finally {
      waiting.forEach(clearTimeout);
      covered.abort();
      await (await indicator)?.dismiss();
    }
  }

  /** The indicator covers the screen from now on. */
  private async show(covered: AbortController): Promise<HTMLIonLoadingElement> {
    const indicator = await (await this.overlays.loadings()).create({});
    await indicator.present();
    covered.abort();
    return indicator;
  }

  private async explain(indicator?: Promise<HTMLIonLoadingElement>): Promise<void> {
    const element = await indicator;
    if (element) element.message = this.messages.translate('O servidor está demorando para responder.');
  }

  /** Nobody has to stay before a server that hangs. */
  private async release(indicator?: Promise<HTMLIonLoadingElement>): Promise<void> {
    const element = await indicator;
    if (!element) return;
    element.message = this.messages.translate('O servidor não responde. Toque fora para continuar.');
    element.backdropDismiss = true;
  }
}
