import { inject, Service } from '@angular/core';
import { firstValueFrom, from, type Observable, race, Subject } from 'rxjs';
import { ActiveWork } from '../active-work';
import { AppEvents } from '../app-events';
import { createServerUnreachableError } from '../server/request-retries';
import { blockArea, blockClicks, getClickedButtonArea } from './click-blocking';
import { Messages } from './messages';
import { Overlays } from './overlays';

export type Outcome<Value> = { ok: true; value: Value } | { ok: false; error: unknown };

/** The error message to show: a fixed phrase, or a function that chooses one. */
export type FailureText = string | ((error: unknown) => string);

/** All three times are measured from the start of the request. */
const LOADING_INDICATOR_DELAY_MS = 300;
const SLOW_SERVER_MESSAGE_AFTER_MS = 8_000;
export const LOADING_INDICATOR_CLOSABLE_AFTER_MS = 30_000;

/** After an error, users need more time to notice that the message has disappeared and the button has changed. */
const BLOCK_BUTTON_AFTER_LATE_SUCCESS_MS = 3_000;

interface RunningRequest {
  startTime: number;
  outcome: Promise<unknown>;
  /** Undefined if the request is a promise, which can't be ended. */
  end?: () => void;
}

/** Waits until the request has ended, but at most for the given time. */
const waitForRequestEnd = (maxTimeMs: number, requestEnd: AbortSignal): Promise<void> =>
  new Promise((resolve) => {
    if (requestEnd.aborted) return resolve();
    const timer = setTimeout(resolve, maxTimeMs);
    requestEnd.addEventListener('abort', () => {
      clearTimeout(timer);
      resolve();
    });
  });

/**
 * Runs a request while a loading indicator covers the page, and shows an error message if the request fails.
 *
 * - For the first 0.3 seconds, only clicks are blocked. Fast requests end in this time.
 * - Then the indicator appears. After 8 seconds it says that the server is slow.
 * - After 30 seconds, a tap beside the indicator closes it and ends the request. Otherwise, the request could load its
 *   data much later and then send a change that the user no longer expects. If a change has already been sent, the
 *   request continues, because the server may be slow. `reopenLoadingIndicator` can then display a new indicator.
 *
 * The indicator always closes when the request ends. `run` never throws, but returns the error. Refreshes wait until
 * the request has ended, so that the page can react to the response first.
 */
@Service()
export class Busy {
  private readonly events = inject(AppEvents);
  private readonly overlays = inject(Overlays);
  private readonly messages = inject(Messages);
  private readonly activeWork = inject(ActiveWork);

  /** The last error message. Its toast closes when a request succeeds. */
  private lastErrorMessage?: string;
  private readonly runningRequests = new Set<RunningRequest>();
  /** The place of the button that has started the last request. */
  private requestButtonArea?: DOMRect;

  async run<Value>(
    request: Observable<Value> | Promise<Value>,
    failure?: FailureText,
  ): Promise<Outcome<Value>> {
    this.requestButtonArea = getClickedButtonArea();
    const requestEnd = new AbortController();
    const cancellation = new Subject<never>();
    const endRequest = () => cancellation.error(createServerUnreachableError());
    const { sentChangeCount } = this.events;
    const releaseRefreshes = this.events.pauseRefreshes();
    const indicatorClosed = this.showLoadingIndicatorUntilRequestEnds(requestEnd.signal, () => {
      if (this.events.sentChangeCount === sentChangeCount) endRequest();
    });
    void this.activeWork.countAsRunningUntilDone(
      waitForRequestEnd(LOADING_INDICATOR_CLOSABLE_AFTER_MS, requestEnd.signal),
    );
    const running =
      request instanceof Promise
        ? request
        : firstValueFrom(race(request, cancellation), { defaultValue: undefined as Value });
    const runningRequest = {
      startTime: performance.now(),
      outcome: running,
      end: request instanceof Promise ? undefined : endRequest,
    };
    this.runningRequests.add(runningRequest);
    let errorMessage: string | undefined;
    try {
      const value = await running;
      if (this.lastErrorMessage) this.messages.closeOutdatedToast(this.lastErrorMessage);
      this.lastErrorMessage = undefined;
      return { ok: true, value };
    } catch (error) {
      const phrase = typeof failure === 'function' ? failure(error) : failure;
      this.lastErrorMessage = phrase;
      errorMessage = phrase;
      return { ok: false, error };
    } finally {
      this.runningRequests.delete(runningRequest);
      requestEnd.abort();
      await indicatorClosed;
      releaseRefreshes();
      // Shows the error message only after the loading indicator has closed. Until then, clicks are blocked, so the
      // user could not try again.
      if (errorMessage) void this.messages.presentToast(errorMessage, 'danger');
    }
  }

  /**
   * Shows an indicator again after the user has closed the first one. The indicator is for the first running request that
   * has started since `actionStartTime`, because the requests of other pages may also still be running. If the user
   * closes this indicator, too, the request ends: the server has not responded for a minute. Does nothing if there is no
   * such request.
   */
  async reopenLoadingIndicator(actionStartTime: number): Promise<void> {
    const request = [...this.runningRequests].find(({ startTime }) => startTime >= actionStartTime);
    if (!request) return;
    if (!request.end) await this.run(request.outcome);
    else if (!(await this.run(from(request.outcome))).ok) request.end();
  }

  /**
   * Call this method before the page displays a change that the server has made. The button that has sent the change may
   * now undo it, so the button is blocked for a moment. Otherwise, a double tap would undo the change.
   */
  blockButtonThatMayUndoChange(durationMs?: number): void {
    if (this.requestButtonArea) blockArea(this.requestButtonArea, durationMs);
    this.requestButtonArea = undefined;
  }

  /**
   * Call this method when refreshed data shows that a request has succeeded after its error message was displayed.
   * Closes the error message and blocks the button, because trying again could now undo the change.
   */
  reportLateSuccess(): void {
    if (this.lastErrorMessage) this.messages.closeOutdatedToast(this.lastErrorMessage);
    this.blockButtonThatMayUndoChange(BLOCK_BUTTON_AFTER_LATE_SUCCESS_MS);
  }

  private async showLoadingIndicatorUntilRequestEnds(
    requestEnd: AbortSignal,
    onClosed: () => void,
  ): Promise<void> {
    const allowClicks = blockClicks();
    await waitForRequestEnd(LOADING_INDICATOR_DELAY_MS, requestEnd);
    const indicator = requestEnd.aborted ? undefined : await this.openLoadingIndicator();
    if (indicator) allowClicks();
    await waitForRequestEnd(SLOW_SERVER_MESSAGE_AFTER_MS - LOADING_INDICATOR_DELAY_MS, requestEnd);
    if (indicator && !requestEnd.aborted)
      indicator.message = this.messages.translate('O servidor está demorando para responder.');
    await waitForRequestEnd(LOADING_INDICATOR_CLOSABLE_AFTER_MS - SLOW_SERVER_MESSAGE_AFTER_MS, requestEnd);
    allowClicks();
    if (indicator && !requestEnd.aborted) {
      indicator.message = this.messages.translate('O servidor não responde. Toque fora para continuar.');
      indicator.backdropDismiss = true;
      void indicator.onDidDismiss().then(onClosed);
    }
    if (!requestEnd.aborted) await new Promise((resolve) => requestEnd.addEventListener('abort', resolve));
    await indicator?.dismiss();
  }

  /** Returns undefined if Ionic's code for the indicator can't be loaded, such as without a network. */
  private async openLoadingIndicator(): Promise<HTMLIonLoadingElement | undefined> {
    try {
      const controller = await this.overlays.getLoadingController();
      // Ionic names the dialog only if it has a message. `aria-live` makes screen readers read later messages aloud.
      const htmlAttributes = { 'aria-label': this.messages.translate('Carregando'), 'aria-live': 'polite' };
      // Ionic's animations would delay the response by up to 0.4 seconds, and block taps before the indicator is visible.
      const indicator = await controller.create({ htmlAttributes, animated: false });
      await indicator.present();
      return indicator;
    } catch (error) {
      console.error(error);
      return undefined;
    }
  }
}
