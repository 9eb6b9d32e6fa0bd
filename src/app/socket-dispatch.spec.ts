import { TestBed } from '@angular/core/testing';
import { ToastController } from '@ionic/angular/toast-controller';
import { EMPTY, Subject } from 'rxjs';
import { expect, it, vi } from 'vitest';
import { Navigation } from '../navigation/navigation';
import { AppEvents } from '../services/app-events';
import { Messages } from '../services/overlays/messages';
import { Presence } from '../services/presence';
import { Api } from '../services/server/api';
import { SocketService } from '../services/server/socket';
import { SocketDispatch } from './socket-dispatch';

const bruno = { id: 2, name: 'BRUNO LIMA' };
const post = { chatId: 12, createdBy: bruno, content: 'Oi, <b>Ana</b>' };

/**
 * Simulates a websocket message while the page `openPage` is displayed. `active` can be a dialog above this page.
 * Returns the texts of the toasts and the published events.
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
  const topics = ['receivedChatPost', 'isTyping', 'onlineUsersChanged', 'updateNotificationCount'] as const;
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
    'a toast shows a new message with its author and without HTML tags',
    createMessage({}),
    { name: 'Nuvra', params: {} },
    'Bruno Lima: Oi, Ana',
  ],
  [
    'a toast shows only the text of a message that has no author',
    createMessage({ createdBy: null }),
    { name: 'Nuvra', params: {} },
    'Oi, Ana',
  ],
  [
    'a toast shows the file type of a picture that has no text',
    createMessage({ content: '', attachment: { mimeType: 'image' } }),
    { name: 'Nuvra', params: {} },
    'Bruno Lima: image',
  ],
  [
    'a toast appears when a member leaves a conversation',
    createMessage({ status: 'JOIN_LEAVE', content: 'Bruno saiu' }),
    { name: 'Nuvra', params: {} },
    'Bruno saiu',
  ],
  [
    'a toast shows a new message while another conversation is open',
    createMessage({}),
    { name: 'MessageDetailPage', params: { idChat: '13' } },
    'Bruno Lima: Oi, Ana',
  ],
  [
    'no toast appears for a message of the open conversation',
    createMessage({}),
    { name: 'MessageDetailPage', params: { idChat: '12' } },
    undefined,
  ],
  [
    'no toast appears for a message while the list of conversations is open',
    createMessage({}),
    { name: 'Message', params: {} },
    undefined,
  ],
  [
    "no toast appears for the user's own message",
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
])('while %s is open, a toast appears only for messages of other conversations', async (_, dialog) => {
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
  ['ONLINE_USERS', 'MessageDetailPage', ['onlineUsersChanged']],
  ['ONLINE_USERS', 'Nuvra', []],
])(
  'a websocket message of type %s, received on the page %s, publishes the events %o',
  async (type, name, heard) => {
    const text = JSON.stringify({ type, chatId: '12', onlineUsers: [bruno] });
    expect((await receiveMessage(text, { name, params: {} })).heard).toEqual(heard);
  },
);

it('a typing indicator disappears after ten seconds without a keystroke', async () => {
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

it('the unread counters are refreshed when a lost websocket connection is restored', async () => {
  const { heard, opened } = await receiveMessage('', { name: 'Nuvra', params: {} });
  const eventCounts = [0, 1, 2].map(() => {
    opened.next();
    return heard.length;
  });
  expect(eventCounts).toEqual([0, 1, 2]);
});

it('a colleague counts as online even if the server sends the id as a string', async () => {
  await receiveMessage('{"type":"ONLINE_USERS","onlineUsers":[{"id":"8"}]}', { name: 'Nuvra', params: {} });
  expect(TestBed.inject(Presence).onlineUserIds().has(8)).toBe(true);
});
