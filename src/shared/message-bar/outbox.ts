/**
 * The outbox sends the texts that users write in message bars: chat messages and comments, here all called messages. No
 * message may get lost or be sent twice, even if a request times out or the app is closed.
 *
 * Each conversation has a queue that sends one message at a time. A message is
 * - "pending" while it waits in the queue or is being sent. Its text is no longer in the message field.
 * - "returned" after a timeout. Its text is in the message field again, but the server may have received the message.
 *   If the message is found on the server later, its text is removed from the message field.
 *
 * When a message was accepted or rejected by the server, it is deleted from the outbox. To recognise a new message on
 * the server, the outbox loads the user's older messages before it sends anything. The outbox is stored on the device,
 * together with the drafts.
 */
import { computed, inject, Service, type Signal, signal } from '@angular/core';
import { defer, filter, firstValueFrom, map, type Observable } from 'rxjs';
import { AppEvents } from '../../services/app-events';
import { isServerUnreachableError, type Outcome } from '../../services/busy';
import { Drafts } from '../../services/drafts';
import {
  failIfServerIsSilentFor,
  ignoreErrorIfRequestSucceeded,
  searchForSentChange,
} from '../../services/request-retries';
import { matchesTypedText } from '../text/safe-html';

/** If the server doesn't respond within this time, the text is put back into the message field. */
export const MESSAGE_SEND_TIMEOUT_MS = 20_000;

/** One of the user's own messages, as stored on the server. */
export interface OwnMessage {
  /** Distinguishes messages with the same text. */
  id?: unknown;
  /** The text as stored on the server, which may contain HTML. */
  text?: string;
}

export interface SendOptions<Result> {
  /** Returns the user's own displayed messages, or undefined until they have loaded. */
  getOwnMessages: () => readonly OwnMessage[] | undefined;
  /** Loads the user's newest messages from the server. */
  loadOwnMessages: () => Observable<readonly OwnMessage[]>;
  /** Sends the text. `isSent` returns true for the server's copy of this message. */
  send: (text: string, isSent: (own: OwnMessage) => boolean) => Observable<Result>;
  /** The user can type the next message while this one is being sent. */
  canTypeWhileSending?: boolean;
}

interface OutboxMessage {
  id: number;
  text: string;
  /** "returned" means that the request has timed out and the text is in the message field again. */
  status: 'pending' | 'returned';
  /**
   * The ids of the user's messages that were on the server before this message was sent. They tell this message apart
   * from older messages with the same text. Undefined if the message has not been sent yet.
   */
  existingIds?: readonly unknown[];
  /** Earlier messages that have timed out. The user sends their texts again, as a part of `text`. */
  resentMessages?: readonly OutboxMessage[];
}

/** A message stored by an older version of the app, in which some fields had other names. */
interface StoredMessage extends Omit<OutboxMessage, 'status'> {
  /** Older versions of the app also stored accepted messages. */
  status?: OutboxMessage['status'] | 'accepted';
  before?: readonly unknown[];
  isBack?: boolean;
  isTaken?: boolean;
}

const readStoredMessage = ({
  before,
  isBack,
  isTaken,
  status,
  ...message
}: StoredMessage): OutboxMessage[] =>
  isTaken || status === 'accepted'
    ? []
    : [{ status: status ?? (isBack ? 'returned' : 'pending'), existingIds: before, ...message }];

/** Returns a function that recognises the sent message among the user's messages on the server. */
const isServerCopyOf =
  ({ existingIds, text }: OutboxMessage) =>
  (own: OwnMessage): boolean =>
    !!existingIds && !existingIds.includes(own.id) && matchesTypedText(own.text, text);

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

  /** Removes the text from the message field and sends it. */
  send<Result>(
    draftKey: string,
    fieldText: string,
    options: SendOptions<Result>,
  ): Promise<Outcome<Result | undefined>> {
    const text = fieldText.trimEnd();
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

  /** Returns the texts that are being sent, except for texts that are already displayed among `ownMessages`. */
  watchPendingTexts(
    draftKey: () => string,
    ownMessages: () => readonly OwnMessage[] = () => [],
  ): Signal<readonly string[]> {
    const isPending = (message: OutboxMessage) =>
      this.sendingMessageIds().includes(message.id) && !ownMessages().some(isServerCopyOf(message));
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
   * found.
   */
  removeDeliveredTextsFromMessageField(draftKey: string, ownMessages: readonly OwnMessage[]): boolean {
    const arrived = this.listTimedOutMessages(draftKey).filter((message) =>
      ownMessages.some(isServerCopyOf(message)),
    );
    this.removeMessagesFromOutbox(draftKey, ...arrived);
    for (const { text } of arrived) this.removeTextFromMessageField(draftKey, text);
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
    { getOwnMessages, loadOwnMessages, send, canTypeWhileSending }: SendOptions<Result>,
  ): Promise<Outcome<Result | undefined>> {
    const loadedMessages = defer(loadOwnMessages).pipe(failIfServerIsSilentFor(MESSAGE_SEND_TIMEOUT_MS));
    try {
      const { resentMessages = [] } = message;
      const isSameText = ({ text }: OutboxMessage) => text === message.text;
      const mayHaveArrived = [...resentMessages, ...this.listTimedOutMessages(draftKey).filter(isSameText)];
      const ownMessages = mayHaveArrived.length
        ? await firstValueFrom(
            searchForSentChange(
              loadedMessages,
              (found) => mayHaveArrived.every((message) => found.some(isServerCopyOf(message))),
              this.events.staleDataPeriodEnd,
            ),
          )
        : (getOwnMessages() ?? (await firstValueFrom(loadedMessages)));
      this.removeDeliveredTextsFromMessageField(draftKey, ownMessages);
      // The server has not received the timed-out messages that are still in the outbox. Those with the same text as
      // this message are deleted. Otherwise, the outbox would mistake this message on the server for an older one.
      this.removeMessagesFromOutbox(draftKey, ...this.listTimedOutMessages(draftKey).filter(isSameText));

      const arrived = resentMessages.filter((part) => ownMessages.some(isServerCopyOf(part)));
      const text = arrived.reduce((text, part) => removeLines(text, part.text), message.text);
      message = { id: message.id, text, status: 'pending', existingIds: ownMessages.map(({ id }) => id) };
      this.updateOutboxMessages(draftKey, (messages) =>
        messages.map((other) => (other.id === message.id ? message : other)),
      );
      const isSent = isServerCopyOf(message);
      const arrival = loadedMessages.pipe(
        filter((ownMessages) => ownMessages.some(isSent)),
        map(() => undefined),
      );
      const result = text
        ? await firstValueFrom(
            send(text, isSent).pipe(
              failIfServerIsSilentFor(MESSAGE_SEND_TIMEOUT_MS),
              ignoreErrorIfRequestSucceeded(arrival),
            ),
            { defaultValue: undefined },
          )
        : undefined;
      this.removeMessagesFromOutbox(draftKey, message);
      return { ok: true, value: result };
    } catch (error) {
      // After a rejection, the message can't arrive later. `existingIds` is removed, so that the outbox doesn't search
      // for the message on the server.
      this.restoreTextToMessageField(
        draftKey,
        isServerUnreachableError(error) ? message : { ...message, existingIds: undefined },
      );
      // Adds a line break, so that the user's next message is not written on the same line as the restored text.
      const draft = this.drafts.readDraft(draftKey);
      if (canTypeWhileSending && draft === this.restoredTexts.get(draftKey))
        this.drafts.writeDraft(draftKey, `${draft}\n`);
      return { ok: false, error };
    } finally {
      this.sendingMessageIds.update((ids) => ids.filter((id) => id !== message.id));
    }
  }

  private removeMessagesFromOutbox(draftKey: string, ...messages: readonly OutboxMessage[]): void {
    const ids = messages.map(({ id }) => id);
    this.updateOutboxMessages(draftKey, (others) => others.filter(({ id }) => !ids.includes(id)));
  }

  /** Puts the text back into the message field, before any text that the user has typed meanwhile. */
  private restoreTextToMessageField(draftKey: string, message: OutboxMessage): void {
    // Without `existingIds`, this message can't be on the server. But the earlier messages whose texts it repeats were
    // sent, and may still arrive.
    const returned = message.existingIds ? [message] : (message.resentMessages ?? []);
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
    return stored ? (JSON.parse(stored) as StoredMessage[]).flatMap(readStoredMessage) : [];
  }

  private updateOutboxMessages(
    draftKey: string,
    change: (messages: OutboxMessage[]) => OutboxMessage[],
  ): void {
    const messages = change(this.readOutboxMessages(draftKey));
    this.drafts.writeDraft(`${draftKey} sent`, messages.length ? JSON.stringify(messages) : '');
  }
}
