/**
 * The outbox sends what the user writes in message bars: chat messages, comments and replies, here all called messages.
 * No text must get lost, and none must arrive twice, even if a response is lost or the app is closed.
 *
 * Each place, such as a conversation, has a queue that sends one message at a time. The status of a message is
 * - "pending" while it waits in the queue or is being sent. Its text has left the message field.
 * - "returned" if the response was lost. The text is back in the message field, but the message may have arrived. If it
 *   is found on the server later, its text is removed from the field, or left out when the user sends it again.
 * - "accepted" if the server has accepted it, but a returned message has the same text. It is kept until it is found on
 *   the server, where it could be mistaken for the returned one.
 *
 * Any other message leaves the outbox when the server accepts or rejects it. A rejected text is restored to the message
 * field, too. The outbox is stored on the device, together with the drafts.
 */
import { computed, inject, Service, type Signal, signal } from '@angular/core';
import { defer, filter, firstValueFrom, map, type Observable } from 'rxjs';
import { isUnreachable, type Outcome } from '../../services/busy';
import { Drafts } from '../../services/drafts';
import { recoverIfArrived, withTimeout } from '../../services/until-reached';
import { isOfTyped } from '../text/safe-html';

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
  send: (text: string) => Observable<Result>;
  /** The user can type the next message while this one is being sent. */
  canTypeMeanwhile?: boolean;
}

interface OutboxMessage {
  id: number;
  text: string;
  /** Explained at the top of this file. */
  status: 'pending' | 'returned' | 'accepted';
  /**
   * The ids of the user's messages that already existed before sending, so none of them is this one. Missing while the
   * message waits for its turn, or if they could not be loaded.
   */
  existingIds?: readonly unknown[];
}

/** Older versions of the app have stored `before` in place of `existingIds`, and the two flags in place of `status`. */
interface StoredMessage extends Omit<OutboxMessage, 'status'> {
  status?: OutboxMessage['status'];
  before?: readonly unknown[];
  isBack?: boolean;
  isTaken?: boolean;
}

const readStored = ({ before, isBack, isTaken, ...message }: StoredMessage): OutboxMessage => ({
  status: isBack ? 'returned' : isTaken ? 'accepted' : 'pending',
  existingIds: before,
  ...message,
});

/** Whether a message on the server is the one that was sent. */
const isCopyOf =
  ({ existingIds, text }: OutboxMessage) =>
  (own: OwnMessage): boolean =>
    !!existingIds && !existingIds.includes(own.id) && isOfTyped(own.text, text);

/** Removes `part` from the text, once, if it fills whole lines there. */
const removeLines = (text: string, part: string): string =>
  `\n${text}\n`.replace(`\n${part}\n`, () => '\n').slice(1, -1);

/** Sends the texts of message bars. A `place` is the key of a draft in `Drafts`: a conversation, or a record with comments. */
@Service()
export class Outbox {
  private readonly drafts = inject(Drafts);
  /** The messages that this window is sending. Other pending ones were interrupted when the app was closed. */
  private readonly activeIds = signal<readonly number[]>([]);
  /** By place, the end of its queue: the next message waits for this promise. */
  private readonly queues = new Map<string, Promise<unknown>>();
  /** The returned messages that are being sent again. Each of them can be part of only one new message. */
  private readonly resentIds = new Set<number>();
  /** By place, the restored text at the beginning of the message field. */
  private readonly restoredTexts = new Map<string, string>();

  /** Moves the text from the message field to the outbox and sends it, except for returned lines that have arrived. */
  send<Result>(
    place: string,
    fieldText: string,
    options: SendOptions<Result>,
  ): Promise<Outcome<Result | undefined>> {
    const text = fieldText.trimEnd();
    const message: OutboxMessage = { id: Math.random(), text, status: 'pending' };
    /** The returned messages whose lines are still in the text, and so are sent again with it. */
    const resent: OutboxMessage[] = [];
    let newText = text;
    for (const returned of this.listReturned(place)) {
      const rest = this.resentIds.has(returned.id) ? newText : removeLines(newText, returned.text);
      if (rest === newText) continue;
      resent.push(returned);
      this.resentIds.add(returned.id);
      newText = rest;
    }
    this.activeIds.update((ids) => [...ids, message.id]);
    this.updateMessages(place, (messages) => [...messages, message]);
    this.removeFromField(place, fieldText);
    return this.enqueue(place, () => this.deliver(place, message, resent, options));
  }

  /** Runs `send` when all earlier messages of the place have been sent or restored. */
  enqueue<Result>(place: string, send: () => Promise<Result>): Promise<Result> {
    const sending = (this.queues.get(place) ?? Promise.resolve()).then(send);
    this.queues.set(
      place,
      sending.catch(() => undefined),
    );
    return sending;
  }

  /** The texts that this window is sending to the place, without those that are already among the user's messages. */
  watchPendingTexts(
    place: () => string,
    ownMessages: () => readonly OwnMessage[] = () => [],
  ): Signal<readonly string[]> {
    const isPending = (message: OutboxMessage) =>
      this.activeIds().includes(message.id) && !ownMessages().some(isCopyOf(message));
    return computed(
      () =>
        this.readMessages(place())
          .filter(isPending)
          .map(({ text }) => text),
      { equal: (some, others) => JSON.stringify(some) === JSON.stringify(others) },
    );
  }

  /** Removes returned texts from the message field if they have arrived after all. Returns whether there were any. */
  removeArrived(place: string, ownMessages: readonly OwnMessage[]): boolean {
    const beingSent = this.readMessages(place).filter(
      ({ id, existingIds }) => existingIds && this.activeIds().includes(id),
    );
    // If a message with the same text is being sent, the one on the server may be that one.
    const unambiguous = this.listReturned(place).filter(({ text }) =>
      beingSent.every((message) => message.text !== text),
    );
    const arrived = this.forgetArrived(place, unambiguous, ownMessages);
    for (const { text } of arrived) this.removeFromField(place, text);
    return arrived.length > 0;
  }

  /** Puts texts that were pending when the app was closed back into the message field, and returns them. */
  async restoreInterrupted(place: string): Promise<string[]> {
    await this.drafts.restored;
    const interrupted = this.readMessages(place).filter(
      ({ id, status }) => status === 'pending' && !this.activeIds().includes(id),
    );
    for (const message of interrupted) this.restoreToField(place, message);
    return interrupted.map(({ text }) => text);
  }

  private async deliver<Result>(
    place: string,
    message: OutboxMessage,
    resent: readonly OutboxMessage[],
    { getOwnMessages, loadOwnMessages, send, canTypeMeanwhile }: SendOptions<Result>,
  ): Promise<Outcome<Result | undefined>> {
    const loadedMessages = defer(loadOwnMessages).pipe(withTimeout(SEND_TIMEOUT_MS));
    try {
      // Returned lines are only sent if the server doesn't have them yet. New text is sent even if loading fails.
      const ownMessages = resent.length
        ? await firstValueFrom(loadedMessages)
        : (getOwnMessages() ?? (await firstValueFrom(loadedMessages).catch(() => undefined)));
      if (ownMessages) this.forgetArrived(place, resent, ownMessages);
      // `removeArrived` may have found others while this message waited for its turn.
      const knownIds = this.readMessages(place).map(({ id }) => id);
      const arrived = resent.filter(({ id }) => !knownIds.includes(id));
      const text = arrived.reduce((text, part) => removeLines(text, part.text), message.text);
      message = { ...message, text, existingIds: ownMessages?.map(({ id }) => id) };
      this.forget(place, ...resent);
      this.updateMessage(place, message);
      const arrival = loadedMessages.pipe(
        filter((ownMessages) => this.forgetArrived(place, [message], ownMessages).length > 0),
        map(() => undefined),
      );
      const result = text
        ? await firstValueFrom(send(text).pipe(withTimeout(SEND_TIMEOUT_MS), recoverIfArrived(arrival)), {
            defaultValue: undefined,
          })
        : undefined;
      if (this.listReturned(place).some(({ text }) => text === message.text))
        this.updateMessage(place, { id: message.id, status: 'accepted' });
      else this.forget(place, message);
      return { ok: true, value: result };
    } catch (error) {
      for (const { id } of resent) this.resentIds.delete(id);
      // A message that the server has rejected can't arrive later.
      this.restoreToField(place, isUnreachable(error) ? message : { ...message, existingIds: undefined });
      // The user may be about to type the next message, which must not be added to the restored line.
      const draft = this.drafts.read(place);
      if (canTypeMeanwhile && draft === this.restoredTexts.get(place)) this.drafts.write(place, `${draft}\n`);
      return { ok: false, error };
    } finally {
      this.activeIds.update((ids) => ids.filter((id) => id !== message.id));
    }
  }

  /**
   * Removes messages from the outbox if they are among the user's messages on the server, and returns them. Each message
   * on the server counts only once.
   */
  private forgetArrived(
    place: string,
    messages: readonly OutboxMessage[],
    ownMessages: readonly OwnMessage[],
  ): OutboxMessage[] {
    const accepted = this.readMessages(place).filter(({ status }) => status === 'accepted');
    const arrived = [...accepted, ...messages].filter(({ id }) => {
      const message = this.readMessages(place).find((other) => other.id === id);
      const copy = message && ownMessages.find(isCopyOf(message));
      if (!copy) return false;
      this.forget(place, message);
      this.updateMessages(place, (others) =>
        others.map((other) => ({ ...other, existingIds: other.existingIds?.concat([copy.id]) })),
      );
      return true;
    });
    return arrived.filter((message) => !accepted.includes(message));
  }

  private forget(place: string, ...messages: readonly OutboxMessage[]): void {
    const ids = messages.map(({ id }) => id);
    this.updateMessages(place, (others) => others.filter(({ id }) => !ids.includes(id)));
  }

  /** Puts the text after earlier restored ones and before newly typed text. */
  private restoreToField(place: string, message: OutboxMessage): void {
    this.forget(place, message);
    // Only a message that was sent may have arrived nevertheless.
    if (message.existingIds)
      this.updateMessages(place, (others) => [...others, { ...message, status: 'returned' }]);
    const draft = this.drafts.read(place);
    const restored = this.restoredTexts.get(place);
    const isInField = !!restored && `${draft}\n`.startsWith(`${restored}\n`);
    const allRestored = isInField ? `${restored}\n${message.text}` : message.text;
    const newlyTyped = isInField ? draft.slice(restored.length + 1) : draft;
    this.restoredTexts.set(place, allRestored);
    this.drafts.write(place, newlyTyped ? `${allRestored}\n${newlyTyped}` : allRestored);
  }

  private listReturned(place: string): OutboxMessage[] {
    return this.readMessages(place).filter(({ status }) => status === 'returned');
  }

  private removeFromField(place: string, text: string): void {
    this.drafts.write(place, removeLines(this.drafts.read(place), text));
  }

  private readMessages(place: string): OutboxMessage[] {
    const stored = this.drafts.read(`${place} sent`);
    return stored ? (JSON.parse(stored) as StoredMessage[]).map(readStored) : [];
  }

  private updateMessage(place: string, fields: Partial<OutboxMessage>): void {
    this.updateMessages(place, (messages) =>
      messages.map((message) => (message.id === fields.id ? { ...message, ...fields } : message)),
    );
  }

  private updateMessages(place: string, change: (messages: OutboxMessage[]) => OutboxMessage[]): void {
    const messages = change(this.readMessages(place));
    this.drafts.write(`${place} sent`, messages.length ? JSON.stringify(messages) : '');
  }
}
