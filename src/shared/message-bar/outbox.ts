/**
 * The outbox sends what the user writes in message bars: chat messages, comments and replies, here all called messages.
 * No text must get lost, and none must arrive twice, even if a response is lost or the app is closed.
 *
 * Each conversation, and each record with comments, has a queue that sends one message at a time. A message is
 * - "pending" while it waits in the queue or is being sent. Its text has left the message field.
 * - "returned" if the response was lost. The text is back in the message field, but the message may have arrived. If it
 *   is found on the server later, its text is removed from the field, or left out when the user sends it again.
 *
 * All other messages leave the outbox: the server has accepted them, or they have not arrived and their text is back in the
 * field. To recognise a message on the server later, the outbox first loads the user's messages that exist already. If
 * that fails, nothing is sent. The outbox is stored on the device, together with the drafts.
 */
import { computed, inject, Service, type Signal, signal } from '@angular/core';
import { defer, filter, firstValueFrom, map, type Observable, timer } from 'rxjs';
import { getStaleReadsEnd } from '../../services/app-events';
import { isUnreachable, type Outcome } from '../../services/busy';
import { Drafts } from '../../services/drafts';
import { recoverIfArrived, withTimeout } from '../../services/request-retries';
import { matchesTypedText } from '../text/safe-html';

/** A message without a response after this time is restored to the message field, and the next one is sent. */
export const SEND_TIMEOUT_MS = 20_000;

/** One of the user's own messages, as the server has it. */
export interface OwnMessage {
  /** Distinguishes messages with the same text. */
  id?: unknown;
  /** The server's version of the text, which may have markup. */
  text?: string;
}

export interface SendOptions<Result> {
  /** Returns the user's newest messages that are displayed, or undefined if they have not loaded yet. */
  getOwnMessages: () => readonly OwnMessage[] | undefined;
  /** Loads the user's newest messages from the server. */
  loadOwnMessages: () => Observable<readonly OwnMessage[]>;
  /** `isSent` recognises the message among the user's messages on the server. */
  send: (text: string, isSent: (own: OwnMessage) => boolean) => Observable<Result>;
  /** The user can type the next message while this one is being sent. */
  canTypeMeanwhile?: boolean;
}

interface OutboxMessage {
  id: number;
  text: string;
  /** Explained at the top of this file. */
  status: 'pending' | 'returned';
  /** The ids of the user's messages that existed before sending, so none of them is this one. Missing until it is sent. */
  existingIds?: readonly unknown[];
  /** The returned messages whose lines are part of the text. Those that have arrived are left out when it is sent. */
  resentMessages?: readonly OutboxMessage[];
}

/** Older versions of the app have stored `before` instead of `existingIds`, and the flags instead of `status`. */
interface StoredMessage extends Omit<OutboxMessage, 'status'> {
  /** Older versions have also stored messages that the server had accepted. */
  status?: OutboxMessage['status'] | 'accepted';
  before?: readonly unknown[];
  isBack?: boolean;
  isTaken?: boolean;
}

const readStored = ({ before, isBack, isTaken, status, ...message }: StoredMessage): OutboxMessage[] =>
  isTaken || status === 'accepted'
    ? []
    : [{ status: status ?? (isBack ? 'returned' : 'pending'), existingIds: before, ...message }];

/** Whether a message on the server is the one that was sent. */
const isCopyOf =
  ({ existingIds, text }: OutboxMessage) =>
  (own: OwnMessage): boolean =>
    !!existingIds && !existingIds.includes(own.id) && matchesTypedText(own.text, text);

/** Removes `part` from the text, once, if it fills whole lines there. */
const removeLines = (text: string, part: string): string =>
  `\n${text}\n`.replace(`\n${part}\n`, () => '\n').slice(1, -1);

/** Sends the texts of message bars. A `draftKey` names the conversation, or the record with comments, as in `Drafts`. */
@Service()
export class Outbox {
  private readonly drafts = inject(Drafts);
  /** The messages that this window is sending. Other pending ones were interrupted when the app was closed. */
  private readonly activeMessageIds = signal<readonly number[]>([]);
  /** By draft key, the end of its queue: the next message waits for this promise. */
  private readonly queueEnds = new Map<string, Promise<unknown>>();
  /** By draft key, the restored text at the beginning of the message field. */
  private readonly restoredTexts = new Map<string, string>();
  /** Until this time, in `performance.now()`, the server's lists may lack a returned message that has arrived. */
  private staleReadsEnd = 0;

  /** Moves the text from the message field to the outbox and sends it, except for returned lines that have arrived. */
  send<Result>(
    draftKey: string,
    fieldText: string,
    options: SendOptions<Result>,
  ): Promise<Outcome<Result | undefined>> {
    const text = fieldText.trimEnd();
    const resentMessages = this.listReturned(draftKey).filter(
      (returned) => removeLines(text, returned.text) !== text,
    );
    const message: OutboxMessage = { id: Math.random(), text, status: 'pending', resentMessages };
    this.activeMessageIds.update((ids) => [...ids, message.id]);
    this.removeMessages(draftKey, ...resentMessages);
    this.updateMessages(draftKey, (messages) => [...messages, message]);
    this.removeFromField(draftKey, fieldText);
    return this.enqueue(draftKey, () => this.deliver(draftKey, message, options));
  }

  /** Runs `send` when all earlier messages with this draft key have been sent or restored. */
  enqueue<Result>(draftKey: string, send: () => Promise<Result>): Promise<Result> {
    const sending = (this.queueEnds.get(draftKey) ?? Promise.resolve()).then(send);
    this.queueEnds.set(
      draftKey,
      sending.catch(() => undefined),
    );
    return sending;
  }

  /** The texts that this window is sending, without those that are already among the user's messages. */
  watchPendingTexts(
    draftKey: () => string,
    ownMessages: () => readonly OwnMessage[] = () => [],
  ): Signal<readonly string[]> {
    const isPending = (message: OutboxMessage) =>
      this.activeMessageIds().includes(message.id) && !ownMessages().some(isCopyOf(message));
    return computed(
      () =>
        this.readMessages(draftKey())
          .filter(isPending)
          .map(({ text }) => text),
      { equal: (some, others) => JSON.stringify(some) === JSON.stringify(others) },
    );
  }

  /** Removes returned texts from the message field if they have arrived after all. Returns whether there were any. */
  removeArrived(draftKey: string, ownMessages: readonly OwnMessage[]): boolean {
    const arrived = this.listReturned(draftKey).filter((message) => ownMessages.some(isCopyOf(message)));
    this.removeMessages(draftKey, ...arrived);
    for (const { text } of arrived) this.removeFromField(draftKey, text);
    return arrived.length > 0;
  }

  /** Puts texts that were pending when the app was closed back into the message field, and returns them. */
  async restoreInterrupted(draftKey: string): Promise<string[]> {
    await this.drafts.restored;
    const interrupted = this.readMessages(draftKey).filter(
      ({ id, status }) => status === 'pending' && !this.activeMessageIds().includes(id),
    );
    for (const message of interrupted) this.restoreToField(draftKey, message);
    return interrupted.map(({ text }) => text);
  }

  private async deliver<Result>(
    draftKey: string,
    message: OutboxMessage,
    { getOwnMessages, loadOwnMessages, send, canTypeMeanwhile }: SendOptions<Result>,
  ): Promise<Outcome<Result | undefined>> {
    const loadedMessages = defer(loadOwnMessages).pipe(withTimeout(SEND_TIMEOUT_MS));
    try {
      const { resentMessages = [] } = message;
      const isSameText = ({ text }: OutboxMessage) => text === message.text;
      const mustCheck = resentMessages.length > 0 || this.listReturned(draftKey).some(isSameText);
      if (mustCheck) await firstValueFrom(timer(this.staleReadsEnd - performance.now()));
      const ownMessages =
        (mustCheck ? undefined : getOwnMessages()) ?? (await firstValueFrom(loadedMessages));
      this.removeArrived(draftKey, ownMessages);
      // The other returned messages with the same text have not arrived. Later, they could be mistaken for this message.
      this.removeMessages(draftKey, ...this.listReturned(draftKey).filter(isSameText));

      const arrived = resentMessages.filter((part) => ownMessages.some(isCopyOf(part)));
      const text = arrived.reduce((text, part) => removeLines(text, part.text), message.text);
      message = { id: message.id, text, status: 'pending', existingIds: ownMessages.map(({ id }) => id) };
      this.updateMessages(draftKey, (messages) =>
        messages.map((other) => (other.id === message.id ? message : other)),
      );
      const isSent = isCopyOf(message);
      const arrival = loadedMessages.pipe(
        filter((ownMessages) => ownMessages.some(isSent)),
        map(() => undefined),
      );
      const result = text
        ? await firstValueFrom(
            send(text, isSent).pipe(withTimeout(SEND_TIMEOUT_MS), recoverIfArrived(arrival)),
            { defaultValue: undefined },
          )
        : undefined;
      this.removeMessages(draftKey, message);
      return { ok: true, value: result };
    } catch (error) {
      // A message that the server has rejected can't arrive later.
      this.restoreToField(draftKey, isUnreachable(error) ? message : { ...message, existingIds: undefined });
      // The user may be about to type the next message, which must not be added to the restored line.
      const draft = this.drafts.read(draftKey);
      if (canTypeMeanwhile && draft === this.restoredTexts.get(draftKey))
        this.drafts.write(draftKey, `${draft}\n`);
      return { ok: false, error };
    } finally {
      this.activeMessageIds.update((ids) => ids.filter((id) => id !== message.id));
    }
  }

  private removeMessages(draftKey: string, ...messages: readonly OutboxMessage[]): void {
    const ids = messages.map(({ id }) => id);
    this.updateMessages(draftKey, (others) => others.filter(({ id }) => !ids.includes(id)));
  }

  /** Puts the text after earlier restored ones and before newly typed text. */
  private restoreToField(draftKey: string, message: OutboxMessage): void {
    // A message that was never sent can't have arrived.
    const returned = message.existingIds ? [message] : (message.resentMessages ?? []);
    if (message.existingIds) this.staleReadsEnd = getStaleReadsEnd();
    this.removeMessages(draftKey, message);
    this.updateMessages(draftKey, (others) => [
      ...others,
      ...returned.map((part): OutboxMessage => ({ ...part, status: 'returned' })),
    ]);
    const draft = this.drafts.read(draftKey);
    const restored = this.restoredTexts.get(draftKey);
    const isInField = !!restored && `${draft}\n`.startsWith(`${restored}\n`);
    const allRestored = isInField ? `${restored}\n${message.text}` : message.text;
    const newlyTyped = isInField ? draft.slice(restored.length + 1) : draft;
    this.restoredTexts.set(draftKey, allRestored);
    this.drafts.write(draftKey, newlyTyped ? `${allRestored}\n${newlyTyped}` : allRestored);
  }

  private listReturned(draftKey: string): OutboxMessage[] {
    return this.readMessages(draftKey).filter(({ status }) => status === 'returned');
  }

  private removeFromField(draftKey: string, text: string): void {
    this.drafts.write(draftKey, removeLines(this.drafts.read(draftKey), text));
  }

  private readMessages(draftKey: string): OutboxMessage[] {
    const stored = this.drafts.read(`${draftKey} sent`);
    return stored ? (JSON.parse(stored) as StoredMessage[]).flatMap(readStored) : [];
  }

  private updateMessages(draftKey: string, change: (messages: OutboxMessage[]) => OutboxMessage[]): void {
    const messages = change(this.readMessages(draftKey));
    this.drafts.write(`${draftKey} sent`, messages.length ? JSON.stringify(messages) : '');
  }
}
