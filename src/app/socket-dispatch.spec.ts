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

/** What the user sees and the chat screens hear of one incoming text, while `screen` is on top, maybe under a dialog. */
async function receive(text: string, screen: object, { active }: { active?: object } = { active: screen }) {
  const [messages, opened] = [new Subject<string>(), new Subject<void>()];
  const toasts: string[] = [];
  const create = ({ message }: { message: string }) => {
    toasts.push(message);
    return Promise.resolve({ present: () => Promise.resolve() });
  };
  TestBed.configureTestingModule({
    providers: [
      { provide: Api, useValue: {} },
      { provide: SocketService, useValue: { messages, opened, refused: EMPTY, desconnect: () => undefined } },
      {
        provide: Navigation,
        useValue: {
          active: () => Promise.resolve(active),
          address: () => Promise.resolve({ top: screen }),
        },
      },
      { provide: Messages, useValue: { translate: (phrase: string) => phrase, endNews: () => undefined } },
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

const notice = (fields: object) => JSON.stringify({ type: 'NOTIFICATION', chatPost: { ...post, ...fields } });

it.each([
  ['a message', notice({}), { name: 'Nuvra', params: {} }, 'Bruno Lima: Oi, Ana'],
  ['a message without an author', notice({ createdBy: null }), { name: 'Nuvra', params: {} }, 'Oi, Ana'],
  [
    'a picture',
    notice({ content: '', attachment: { mimeType: 'image' } }),
    { name: 'Nuvra', params: {} },
    'Bruno Lima: image',
  ],
  [
    'somebody leaving',
    notice({ status: 'JOIN_LEAVE', content: 'Bruno saiu' }),
    { name: 'Nuvra', params: {} },
    'Bruno saiu',
  ],
  [
    'a message of another chat',
    notice({}),
    { name: 'MessageDetailPage', params: { idChat: '13' } },
    'Bruno Lima: Oi, Ana',
  ],
  [
    'a message of the chat on screen',
    notice({}),
    { name: 'MessageDetailPage', params: { idChat: '12' } },
    undefined,
  ],
  ['a message while the chats are on screen', notice({}), { name: 'Message', params: {} }, undefined],
  ['the own message', notice({ createdBy: { id: '1' } }), { name: 'Nuvra', params: {} }, undefined],
])('shows %s as it should', async (_, text, screen, message) => {
  expect(await receive(text, screen)).toMatchObject({
    toasts: message ? [message] : [],
    heard: ['receivedChatPost'],
  });
});

it.each([
  ['a photo', {}],
  ['a video', { active: { name: 'MessageVideoPlayPage', params: {} } }],
])('tells of a message while %s is open, but for the chat that it belongs to', async (_, dialog) => {
  expect((await receive(notice({}), { name: 'Nuvra', params: {} }, dialog)).toasts).toHaveLength(1);
  TestBed.resetTestingModule();
  const chat = { name: 'MessageDetailPage', params: { idChat: 12 } };
  expect((await receive(notice({}), chat, dialog)).toasts).toEqual([]);
});

it.each([
  ['ONTYPING', 'Message', ['isTyping']],
  ['ONTYPING', 'Nuvra', []],
  ['ONLINE_USERS', 'MessageDetailPage', ['connect_disconnect']],
  ['ONLINE_USERS', 'Nuvra', []],
])('tells the chat screens of %s while %s is on top: %o', async (type, name, heard) => {
  const text = JSON.stringify({ type, chatId: '12', onlineUsers: [bruno] });
  expect((await receive(text, { name, params: {} })).heard).toEqual(heard);
});

it('ends the typing signal of somebody who has fallen silent', async () => {
  const text = JSON.stringify({ type: 'ONTYPING', chatId: '12', typing: 'true' });
  vi.useFakeTimers({ toFake: ['setTimeout'], shouldAdvanceTime: true });
  try {
    const { heard } = await receive(text, { name: 'Message', params: {} });
    expect(heard).toEqual(['isTyping']);
    await vi.advanceTimersByTimeAsync(10_000);
    expect(heard).toEqual(['isTyping', 'isTyping']);
  } finally {
    vi.useRealTimers();
  }
});

it('has the counters renewed whenever a lost connection is back', async () => {
  const { heard, opened } = await receive('', { name: 'Nuvra', params: {} });
  const counted = [0, 1, 2].map(() => {
    opened.next();
    return heard.length;
  });
  expect(counted).toEqual([0, 1, 2]);
});
