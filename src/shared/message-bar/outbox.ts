/**
 * The outbox sends the texts that users write in message bars: chat messages and comments, here all called messages. No
 * message may get lost or be sent twice, even if a request times out or the app is closed.
 *
 * Each conversation has a queue that sends one message at a time. A message is
 * - "pending" while it waits in the queue or is being sent. Its text is no longer in the message field.
 * - "returned" after a timeout. Its text is in the message field again, but the server may have received the message.
 *   If the message is found on the server later, its text is removed from the message field.
 *
 * When a message was accepted or rejected by the server, it is deleted from the outbox. The outbox is stored on the
 * device, together with the drafts.
 *
 * After a lost response, the outbox searches the conversation for the message. Older messages may have the same text. So
 * the outbox counts only messages that are newer than all messages before the sending: they have higher ids. If the
 * server returns no ids, or if the user has just sent the same text twice, there must be one more message with this text
 * than before. Each message on the server counts only for one message of the outbox.
 */
import { computed, inject, Service, type Signal, signal } from '@angular/core';
import { defaultIfEmpty, defer, filter, firstValueFrom, map, type Observable } from 'rxjs';
import { AppEvents } from '../../services/app-events';
import { Drafts } from '../../services/drafts';
import type { Outcome } from '../../services/overlays/busy';
import {
  failIfServerIsSilentFor,
  ignoreErrorIfRequestSucceeded,
  searchForSentChange,
} from '../../services/server/request-retries';
import { isServerUnreachableError } from '../../services/server/server-errors';
import { matchesTypedText } from '../text/safe-html';

/** If a message is not sent within this time, its text is put back into the message field. */
const MESSAGE_SEND_TIMEOUT_MS = 20_000;
/**
 * Without a response after this time, the response counts as lost. The rest of `MESSAGE_SEND_TIMEOUT_MS` is long enough
 * to search for the message twice, before and after the end of the server's stale data period.
 */
export const MESSAGE_RESPONSE_TIMEOUT_MS = 15_000;

/** A message of the conversation, as returned by the server. */
export interface ServerMessage {
  /** Undefined if the server returns no ids. It must then always return the whole conversation. */
  id?: number;
  /** The text as stored on the server, which may contain HTML. */
  text?: string;
  /** The user has written this message. */
  isOwn: boolean;
}

export interface SendOptions<Result> {
  /** Returns the displayed messages, or undefined until they have loaded. */
  getMessages: () => readonly ServerMessage[] | undefined;
  /** Loads the newest messages from the server. */
  loadMessages: () => Observable<readonly ServerMessage[]>;
  /** Sends the text. `hasArrived` searches for the new message among messages from the server. */
  send: (text: string, hasArrived: (messages: readonly ServerMessage[]) => boolean) => Observable<Result>;
}

interface OutboxMessage {
  id: number;
  text: string;
  /** "returned" means that the request has timed out and the text is in the message field again. */
  status: 'pending' | 'returned';
  /**
   * The conversation before this message was sent: the highest id, and the number of newer messages in which the user
   * has sent the same text. Undefined if this message has not been sent yet.
   */
  sentAfter?: { newestId: number; sameTextCount: number };
  /**
   * Earlier messages that have timed out. The user sends their texts again, as a part of `text`.
   *
   * For example, "Bom dia" timed out and is in the message field again. The user adds a line and sends both. If
   * "Bom dia" has arrived after all, only the new line is sent.
   */
  resentMessages?: readonly OutboxMessage[];
}

const countNewMessagesWithText = (
  messages: readonly ServerMessage[],
  text: string,
  newestId: number,
): number =>
  messages.filter(
    (message) => message.isOwn && (message.id ?? Infinity) > newestId && matchesTypedText(message.text, text),
  ).length;

/** Returns whether the messages from the server contain the sent message. */
const hasArrived = ({ sentAfter, text }: OutboxMessage, messages: readonly ServerMessage[]): boolean =>
  !!sentAfter && countNewMessagesWithText(messages, text, sentAfter.newestId) > sentAfter.sameTextCount;

/** Call this function when `arrived` was found on the server, so that `message` is not mistaken for it. */
const countArrivedMessage = (message: OutboxMessage, arrived: OutboxMessage): OutboxMessage => {
  const { sentAfter, resentMessages, text } = message;
  return {
    ...message,
    sentAfter:
      sentAfter && text === arrived.text
        ? { ...sentAfter, sameTextCount: sentAfter.sameTextCount + 1 }
        : sentAfter,
    resentMessages: resentMessages?.map((part) => countArrivedMessage(part, arrived)),
  };
};

/** Returns the sent messages that have arrived, according to the messages from the server. */
const listArrivedMessages = (
  [message, ...others]: readonly OutboxMessage[],
  messages: readonly ServerMessage[],
): OutboxMessage[] => {
  if (!message) return [];
  if (!hasArrived(message, messages)) return listArrivedMessages(others, messages);
  return [
    message,
    ...listArrivedMessages(
      others.map((other) => countArrivedMessage(other, message)),
      messages,
    ),
  ];
};

const removeLines = (text: string, linesToRemove: string): string =>
  `\n${text}\n`.replace(`\n${linesToRemove}\n`, () => '\n').slice(1, -1);

/** Sends the texts of message bars. A `draftKey` identifies the conversation, or the post with the comments. */
@Service()
export class Outbox {
  private readonly drafts = inject(Drafts);
  private readonly events = inject(AppEvents);
  /**
   * The ids of the messages that are being sent. All other pending messages were interrupted when the app was closed.
   */
  private readonly sendingMessageIds = signal<readonly number[]>([]);
  /** A promise for each conversation, by draft key. It resolves when the last message in the queue has been sent. */
  private readonly queueEndPromises = new Map<string, Promise<unknown>>();
  /**
   * For each draft key, the text that was put back into the message field because sending it failed. The user may have
   * typed more text after it.
   */
  private readonly restoredTexts = new Map<string, string>();
  /** For each draft key, the messages that the server has accepted, but that the page has not displayed yet. */
  private readonly acceptedMessages = new Map<string, readonly OutboxMessage[]>();

  /** Removes the text from the message field and sends it. */
  send<Result>(
    draftKey: string,
    fieldText: string,
    options: SendOptions<Result>,
  ): Promise<Outcome<Result | undefined>> {
    // Servers may recognise a mention only by the space after it.
    const text = fieldText.replace(/(@\S+ )?\s*$/, '$1');
    const resentMessages = this.listTimedOutMessages(draftKey).filter(
      (returned) => removeLines(text, returned.text) !== text,
    );
    const message: OutboxMessage = { id: Math.random(), text, status: 'pending', resentMessages };
    this.sendingMessageIds.update((ids) => [...ids, message.id]);
    this.removeMessagesFromOutbox(draftKey, ...resentMessages);
    this.updateOutboxMessages(draftKey, (messages) => [...messages, message]);
    this.removeTextFromMessageField(draftKey, fieldText);
    return this.runAfterEarlierMessages(draftKey, () => this.deliverMessage(draftKey, message, options));
  }

  /** Runs `send` after all earlier messages with this draft key. */
  runAfterEarlierMessages<Result>(draftKey: string, send: () => Promise<Result>): Promise<Result> {
    const sending = (this.queueEndPromises.get(draftKey) ?? Promise.resolve()).then(send);
    this.queueEndPromises.set(
      draftKey,
      sending.catch(() => undefined),
    );
    return sending;
  }

  /** Returns the texts that are being sent, except for texts that are already displayed among `messages`. */
  watchPendingTexts(
    draftKey: () => string,
    messages: () => readonly ServerMessage[],
  ): Signal<readonly string[]> {
    const isPending = (message: OutboxMessage) =>
      this.sendingMessageIds().includes(message.id) && !hasArrived(message, messages());
    return computed(
      () =>
        this.readOutboxMessages(draftKey())
          .filter(isPending)
          .map(({ text }) => text),
      { equal: (some, others) => JSON.stringify(some) === JSON.stringify(others) },
    );
  }

  /**
   * If a message has arrived despite a timeout, removes its text from the message field. Returns whether a message was
   * found. Must be called whenever the displayed messages change.
   */
  removeDeliveredTextsFromMessageField(draftKey: string, messages: readonly ServerMessage[]): boolean {
    const accepted = this.acceptedMessages.get(draftKey) ?? [];
    this.acceptedMessages.set(
      draftKey,
      accepted.filter((message) => !hasArrived(message, messages)),
    );
    // While a text is being sent, a new message with this text is probably that one, and not an earlier one.
    const textsBeingSent = this.readOutboxMessages(draftKey).flatMap(({ sentAfter, status, text }) =>
      sentAfter && status === 'pending' ? [text] : [],
    );
    const arrived = listArrivedMessages(
      this.listTimedOutMessages(draftKey).filter(({ text }) => !textsBeingSent.includes(text)),
      messages,
    );
    for (const message of arrived) {
      this.removeArrivedMessageFromOutbox(draftKey, message);
      this.removeTextFromMessageField(draftKey, message.text);
    }
    return arrived.length > 0;
  }

  /**
   * If the app was closed while it was sending texts, puts these texts back into the message field and returns them.
   */
  async restoreInterruptedMessages(draftKey: string): Promise<string[]> {
    await this.drafts.restored;
    const interrupted = this.readOutboxMessages(draftKey).filter(
      ({ id, status }) => status === 'pending' && !this.sendingMessageIds().includes(id),
    );
    for (const message of interrupted) this.restoreTextToMessageField(draftKey, message);
    return interrupted.map(({ text }) => text);
  }

  private async deliverMessage<Result>(
    draftKey: string,
    message: OutboxMessage,
    { getMessages, loadMessages, send }: SendOptions<Result>,
  ): Promise<Outcome<Result | undefined>> {
    const timeoutAt = performance.now() + MESSAGE_SEND_TIMEOUT_MS;
    const loadedMessages = defer(loadMessages);
    const waitFor = <Value>(response: Observable<Value>) =>
      firstValueFrom(response.pipe(failIfServerIsSilentFor(timeoutAt - performance.now())));
    try {
      // Reads the outbox each time, because other messages with the same text may have arrived meanwhile.
      const listResentMessages = () =>
        this.readOutboxMessages(draftKey).find(({ id }) => id === message.id)?.resentMessages ?? [];
      const messages = listResentMessages().length
        ? await waitFor(
            searchForSentChange(
              loadedMessages,
              (found) => listResentMessages().every((part) => hasArrived(part, found)),
              this.events.staleDataPeriodEnd,
            ),
          )
        : (getMessages() ?? (await waitFor(loadedMessages)));
      this.removeDeliveredTextsFromMessageField(draftKey, messages);

      const arrived = listArrivedMessages(listResentMessages(), messages);
      for (const part of arrived) this.removeArrivedMessageFromOutbox(draftKey, part);
      const text = arrived.reduce((text, part) => removeLines(text, part.text), message.text);
      message = {
        id: message.id,
        text,
        status: 'pending',
        sentAfter: this.describeConversation(draftKey, text, messages),
      };
      this.updateOutboxMessages(draftKey, (others) =>
        others.map((other) => (other.id === message.id ? message : other)),
      );
      const isSent = (messages: readonly ServerMessage[]) => hasArrived(message, messages);
      const arrival = loadedMessages.pipe(
        filter(isSent),
        map(() => undefined),
      );
      const result = text
        ? await waitFor(
            send(text, isSent).pipe(
              failIfServerIsSilentFor(MESSAGE_RESPONSE_TIMEOUT_MS),
              ignoreErrorIfRequestSucceeded(arrival),
              defaultIfEmpty(undefined),
            ),
          )
        : undefined;
      this.removeArrivedMessageFromOutbox(draftKey, message);
      this.acceptedMessages.set(draftKey, [...(this.acceptedMessages.get(draftKey) ?? []), message]);
      this.removeDeliveredTextsFromMessageField(draftKey, getMessages() ?? []);
      return { ok: true, value: result };
    } catch (error) {
      // After a rejection, the message can't arrive later. `sentAfter` is removed, so that the outbox doesn't search for
      // the message on the server.
      this.restoreTextToMessageField(
        draftKey,
        isServerUnreachableError(error) ? message : { ...message, sentAfter: undefined },
      );
      // Adds a line break, so that the user's next message is not written on the same line as the restored text.
      const draft = this.drafts.readDraft(draftKey);
      if (draft === this.restoredTexts.get(draftKey)) this.drafts.writeDraft(draftKey, `${draft}\n`);
      return { ok: false, error };
    } finally {
      this.sendingMessageIds.update((ids) => ids.filter((id) => id !== message.id));
    }
  }

  /** Describes the conversation before sending `text`, so that the sent message can be recognised later. */
  private describeConversation(
    draftKey: string,
    text: string,
    messages: readonly ServerMessage[],
  ): OutboxMessage['sentAfter'] {
    const newestId = Math.max(0, ...messages.map(({ id = 0 }) => id));
    const accepted = this.acceptedMessages.get(draftKey) ?? [];
    return {
      newestId,
      sameTextCount:
        countNewMessagesWithText(messages, text, newestId) +
        accepted.filter((message) => message.text === text).length,
    };
  }

  private removeArrivedMessageFromOutbox(draftKey: string, arrived: OutboxMessage): void {
    this.updateOutboxMessages(draftKey, (messages) =>
      messages.filter(({ id }) => id !== arrived.id).map((other) => countArrivedMessage(other, arrived)),
    );
  }

  private removeMessagesFromOutbox(draftKey: string, ...messages: readonly OutboxMessage[]): void {
    const ids = messages.map(({ id }) => id);
    this.updateOutboxMessages(draftKey, (others) => others.filter(({ id }) => !ids.includes(id)));
  }

  /** Puts the text back into the message field, before any text that the user has typed meanwhile. */
  private restoreTextToMessageField(draftKey: string, message: OutboxMessage): void {
    // Without `sentAfter`, this message can't be on the server. But the earlier messages whose texts it repeats were
    // sent, and may still arrive.
    const returned = message.sentAfter ? [message] : (message.resentMessages ?? []);
    this.removeMessagesFromOutbox(draftKey, message);
    this.updateOutboxMessages(draftKey, (others) => [
      ...others,
      ...returned.map((part): OutboxMessage => ({ ...part, status: 'returned' })),
    ]);
    const draft = this.drafts.readDraft(draftKey);
    const restored = this.restoredTexts.get(draftKey);
    const isInField = !!restored && `${draft}\n`.startsWith(`${restored}\n`);
    const allRestored = isInField ? `${restored}\n${message.text}` : message.text;
    const newlyTyped = isInField ? draft.slice(restored.length + 1) : draft;
    this.restoredTexts.set(draftKey, allRestored);
    this.drafts.writeDraft(draftKey, newlyTyped ? `${allRestored}\n${newlyTyped}` : allRestored);
  }

  private listTimedOutMessages(draftKey: string): OutboxMessage[] {
    return this.readOutboxMessages(draftKey).filter(({ status }) => status === 'returned');
  }

  private removeTextFromMessageField(draftKey: string, text: string): void {
    this.drafts.writeDraft(draftKey, removeLines(this.drafts.readDraft(draftKey), text));
  }

  private readOutboxMessages(draftKey: string): OutboxMessage[] {
    const stored = this.drafts.readDraft(`${draftKey} sent`);
    return stored ? (JSON.parse(stored) as OutboxMessage[]) : [];
  }

  private updateOutboxMessages(
    draftKey: string,
    change: (messages: OutboxMessage[]) => OutboxMessage[],
  ): void {
    const messages = change(this.readOutboxMessages(draftKey));
    this.drafts.writeDraft(`${draftKey} sent`, messages.length ? JSON.stringify(messages) : '');
  }
}
