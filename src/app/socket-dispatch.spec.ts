import { TestBed } from '@angular/core/testing';
import { ToastController } from '@ionic/angular/toast-controller';
import { EMPTY, Subject } from 'rxjs';
import { expect, it, vi } from 'vitest';
import { Navigation } from '../navigation/navigation';
import { Api } from '../services/api';
import { AppEvents } from '../services/app-events';
import { Messages } from '../services/messages';
import { SocketService } from '../services/socket';
import { SocketDispatch } from './socket-dispatch';

const bruno = { id: 2, name: 'BRUNO LIMA' };
const post = { chatId: 12, createdBy: bruno, content: 'Oi, <b>Ana</b>' };

/**
 * Delivers one websocket message while `openPage` is displayed, below the dialog `active` if there is one. Returns the
 * texts of the toasts and the published events.
 */
async function receiveMessage(
  text: string,
  openPage: object,
  { active }: { active?: object } = { active: openPage },
) {
  const [messages, opened] = [new Subject<string>(), new Subject<void>()];
  const toasts: string[] = [];
  const create = ({ message }: { message: string }) => {
    toasts.push(message);
    return Promise.resolve({ present: () => Promise.resolve() });
  };
  TestBed.configureTestingModule({
    providers: [
      { provide: Api, useValue: {} },
      {
        provide: SocketService,
        useValue: {
          messages,
          connectionOpened: opened,
          connectionRefused: EMPTY,
          desconnect: () => undefined,
        },
      },
      {
        provide: Navigation,
        useValue: {
          getVisiblePage: () => Promise.resolve(active),
          getOpenPages: () => Promise.resolve({ top: openPage }),
        },
      },
      {
        provide: Messages,
        useValue: { translate: (phrase: string) => phrase, closeSuccessToasts: () => undefined },
      },
      { provide: ToastController, useValue: { create } },
    ],
  });
  const heard: string[] = [];
  const events = TestBed.inject(AppEvents);
  const topics = ['receivedChatPost', 'isTyping', 'connect_disconnect', 'updateNotificationCount'] as const;
  for (const topic of topics) events.on(topic).subscribe(() => heard.push(topic));
  TestBed.inject(SocketDispatch).watchSocket({ id: 1, name: 'Ana' });
  messages.next('no JSON');
  messages.next(text);
  await new Promise((resolve) => setTimeout(resolve));
  return { toasts, heard, opened };
}

const createMessage = (fields: object) =>
  JSON.stringify({ type: 'NOTIFICATION', chatPost: { ...post, ...fields } });

it.each([
  [
    'announces a message with its author, without markup',
    createMessage({}),
    { name: 'Nuvra', params: {} },
    'Bruno Lima: Oi, Ana',
  ],
  [
    'announces a message without an author by its text alone',
    createMessage({ createdBy: null }),
    { name: 'Nuvra', params: {} },
    'Oi, Ana',
  ],
  [
    'announces a picture by its type',
    createMessage({ content: '', attachment: { mimeType: 'image' } }),
    { name: 'Nuvra', params: {} },
    'Bruno Lima: image',
  ],
  [
    'announces that a member has left a conversation',
    createMessage({ status: 'JOIN_LEAVE', content: 'Bruno saiu' }),
    { name: 'Nuvra', params: {} },
    'Bruno saiu',
  ],
  [
    'announces a message while another conversation is open',
    createMessage({}),
    { name: 'MessageDetailPage', params: { idChat: '13' } },
    'Bruno Lima: Oi, Ana',
  ],
  [
    'does not announce a message of the open conversation',
    createMessage({}),
    { name: 'MessageDetailPage', params: { idChat: '12' } },
    undefined,
  ],
  [
    'does not announce a message while the list of conversations is open',
    createMessage({}),
    { name: 'Message', params: {} },
    undefined,
  ],
  [
    "does not announce the user's own message",
    createMessage({ createdBy: { id: '1' } }),
    { name: 'Nuvra', params: {} },
    undefined,
  ],
])('%s', async (_, text, openPage, message) => {
  expect(await receiveMessage(text, openPage)).toMatchObject({
    toasts: message ? [message] : [],
    heard: ['receivedChatPost'],
  });
});

it.each([
  ['a photo', {}],
  ['a video', { active: { name: 'MessageVideoPlayPage', params: {} } }],
])('announces a message while %s is open, unless its conversation is the page below', async (_, dialog) => {
  expect(
    (await receiveMessage(createMessage({}), { name: 'Nuvra', params: {} }, dialog)).toasts,
  ).toHaveLength(1);
  TestBed.resetTestingModule();
  const chat = { name: 'MessageDetailPage', params: { idChat: 12 } };
  expect((await receiveMessage(createMessage({}), chat, dialog)).toasts).toEqual([]);
});

it.each([
  ['ONTYPING', 'Message', ['isTyping']],
  ['ONTYPING', 'Nuvra', []],
  ['ONLINE_USERS', 'MessageDetailPage', ['connect_disconnect']],
  ['ONLINE_USERS', 'Nuvra', []],
])(
  'a websocket message of type %s, received while the page %s is open, publishes the events %o',
  async (type, name, heard) => {
    const text = JSON.stringify({ type, chatId: '12', onlineUsers: [bruno] });
    expect((await receiveMessage(text, { name, params: {} })).heard).toEqual(heard);
  },
);

it('ends a typing indicator after ten seconds without a keystroke', async () => {
  const text = JSON.stringify({ type: 'ONTYPING', chatId: '12', typing: 'true' });
  vi.useFakeTimers({ toFake: ['setTimeout'], shouldAdvanceTime: true });
  try {
    const { heard } = await receiveMessage(text, { name: 'Message', params: {} });
    expect(heard).toEqual(['isTyping']);
    await vi.advanceTimersByTimeAsync(10_000);
    expect(heard).toEqual(['isTyping', 'isTyping']);
  } finally {
    vi.useRealTimers();
  }
});

it('refreshes the counters when a lost connection is restored, but not after the first connection', async () => {
  const { heard, opened } = await receiveMessage('', { name: 'Nuvra', params: {} });
  const eventCounts = [0, 1, 2].map(() => {
    opened.next();
    return heard.length;
  });
  expect(eventCounts).toEqual([0, 1, 2]);
});
