import { HttpErrorResponse } from '@angular/common/http';
import { inject, Service } from '@angular/core';
import { firstValueFrom, type Observable } from 'rxjs';
import { AppEvents } from './app-events';
import { AtWork } from './at-work';
import { Messages } from './messages';
import { Overlays } from './overlays';

export type Outcome<Value> = { ok: true; value: Value } | { ok: false; error: unknown };

/** The text to show for a failure: a fixed phrase, or one chosen by what went wrong. */
export type FailureText = string | ((error: unknown) => string);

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

/** What was asked for is no longer there. */
export const isNotFound = (error: unknown): boolean =>
  error instanceof HttpErrorResponse && error.status === 404;

/** Servers take no endless texts, least of all those that travel in the address. */
export const isTooLong = (error: unknown): boolean =>
  error instanceof HttpErrorResponse && [413, 414, 431].includes(error.status);

/** Why something is not even sent; the message is a phrase for the user. */
export class LocalError extends Error {}

/** What went wrong, as far as it is known: the connection, the server's own message, or the phrase. */
export const errorMessageOr =
  (phrase: string, tooLong = 'O texto é longo demais') =>
  (error: unknown): string => {
    if (error instanceof LocalError) return error.message;
    if (isUnreachable(error)) return 'Erro de conexão. Cheque sua rede';
    if (isTooLong(error)) return tooLong;
    return serverMessageOr(phrase)(error);
  };

/** A quick answer shows no indicator; a slow one is explained, and one that never comes holds nobody up. */
const QUICK = 300;
const SLOW = 8_000;
const STUCK = 30_000;

/** Ends early when the request does. */
const pause = (time: number, over: AbortSignal): Promise<void> =>
  new Promise((resolve) => {
    if (over.aborted) return resolve();
    const timer = setTimeout(resolve, time);
    over.addEventListener('abort', () => {
      clearTimeout(timer);
      resolve();
    });
  });

function swallow(event: Event): void {
  event.preventDefault();
  event.stopPropagation();
}

/** Until the indicator covers the screen, a second tap, or Enter, would send the request again. */
function holdTaps(): () => void {
  const shield = document.createElement('div');
  shield.style.cssText = 'position: fixed; inset: 0; z-index: 100000';
  // The focus stays where the first tap has put it.
  shield.addEventListener('mousedown', swallow);
  document.body.append(shield);
  document.addEventListener('click', swallow, { capture: true });
  return () => {
    shield.remove();
    document.removeEventListener('click', swallow, { capture: true });
  };
}

/** Runs a request behind a loading indicator that ends on every path, and tells the user of a failure. */
@Service()
export class Busy {
  private readonly events = inject(AppEvents);
  private readonly overlays = inject(Overlays);
  private readonly messages = inject(Messages);
  private readonly work = inject(AtWork);

  /** What was said of the last failure. */
  private told?: string;
  private running?: Promise<unknown>;

  async run<Value>(
    request: Observable<Value> | Promise<Value>,
    failure?: FailureText,
  ): Promise<Outcome<Value>> {
    const over = new AbortController();
    const releaseRefreshes = this.events.holdRefreshes();
    const covering = this.cover(over.signal);
    void this.work.during(pause(STUCK, over.signal));
    const running =
      request instanceof Promise ? request : firstValueFrom(request, { defaultValue: undefined as Value });
    this.running = running;
    let problem: string | undefined;
    try {
      const value = await running;
      if (this.told) this.messages.withdraw(this.told);
      this.told = undefined;
      return { ok: true, value };
    } catch (error) {
      const phrase = typeof failure === 'function' ? failure(error) : failure;
      this.told = phrase;
      problem = phrase;
      return { ok: false, error };
    } finally {
      if (this.running === running) this.running = undefined;
      over.abort();
      await covering;
      releaseRefreshes();
      // Only now does a tap on the same button count again.
      if (problem) void this.messages.presentToast(problem, 'danger');
    }
  }

  /** Waits again for a request that somebody has tapped away. While none runs, such as at a question, nothing happens. */
  async resume(): Promise<void> {
    if (this.running) await this.run(this.running);
  }

  private async cover(over: AbortSignal): Promise<void> {
    const letTapsPass = holdTaps();
    await pause(QUICK, over);
    const indicator = over.aborted ? undefined : await this.show();
    if (indicator) letTapsPass();
    await pause(SLOW - QUICK, over);
    if (indicator && !over.aborted)
      indicator.message = this.messages.translate('O servidor está demorando para responder.');
    await pause(STUCK - SLOW, over);
    letTapsPass();
    if (indicator && !over.aborted) {
      indicator.message = this.messages.translate('O servidor não responde. Toque fora para continuar.');
      indicator.backdropDismiss = true;
    }
    if (!over.aborted) await new Promise((resolve) => over.addEventListener('abort', resolve));
    await indicator?.dismiss();
  }

  /** Without a network its code may be missing; the request then ends without it. */
  private async show(): Promise<HTMLIonLoadingElement | undefined> {
    try {
      const indicator = await (await this.overlays.loadings()).create({});
      await indicator.present();
      return indicator;
    } catch (error) {
      console.error(error);
      return undefined;
    }
  }
}
