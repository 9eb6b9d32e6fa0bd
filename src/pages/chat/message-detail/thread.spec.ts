import { provideHttpClient } from '@angular/common/http';
import {
  HttpTestingController,
  provideHttpClientTesting,
  type TestRequest,
} from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { GeneralStore, NativeStore } from '../../../platform/store';
import { readChatPost } from '../../../records/chat-records';
import type { PodTO } from '../../../records/records';
import { Menu } from '../../../services/menu';
import { Messages } from '../../../services/messages';
import { SocketService } from '../../../services/socket';
import { Uploader } from '../../../services/uploader';
import { MemoryStore } from '../../../testing/memory-store';
import { Thread } from './thread';
import { Threads } from './threads';

const settle = () => new Promise((resolve) => setTimeout(resolve));
const post = (id: number, fields = {}) =>
  readChatPost({ id, chatId: 7, createdOn: id * 1000, content: `m${id}`, createdBy: { id: 2 }, ...fields });
/** A conversation's messages from one id to another. */
const range = (from: number, to: number, readed = true) =>
  Array.from({ length: to - from + 1 }, (_, i) => post(from + i, { readed }));

let server: HttpTestingController;
let store: MemoryStore;
let hasSocket = true;
const told: string[] = [];

beforeEach(() => {
  store = new MemoryStore();
  told.length = 0;
  hasSocket = true;
  begin();
});

/** The page is loaded, perhaps anew. */
function begin() {
  dispatchEvent(new Event('pagehide'));
  TestBed.resetTestingModule();
  TestBed.configureTestingModule({
    providers: [
      provideHttpClient(),
      provideHttpClientTesting(),
      { provide: GeneralStore, useValue: store },
      { provide: NativeStore, useValue: new MemoryStore() },
      { provide: Messages, useValue: { presentToast: (phrase: string) => told.push(phrase) } },
      { provide: SocketService, useValue: { isOpen: () => hasSocket } },
    ],
  });
  server = TestBed.inject(HttpTestingController);
}

afterEach(() => vi.useRealTimers());

const open = () => TestBed.runInInjectionContext(() => new Thread(() => 7));
const ids = (thread: Thread) => thread.posts().map(({ id }) => id);
const texts = (thread: Thread) => thread.shown().map(({ content }) => content);

async function answer(first: number, posts: object[]) {
  page(first).flush({ id: 7, posts });
  await settle();
}

/** A conversation whose newest page has come. */
async function enter(posts: object[] = []) {
  const thread = open();
  void thread.refresh();
  await answer(0, posts);
  return thread;
}

/** A conversation with a message on its way, and another that waits for it. */
async function sendTwo() {
  vi.useFakeTimers();
  const thread = open();
  void thread.refresh();
  page(0).flush({ id: 7, posts: [] });
  await vi.advanceTimersByTimeAsync(10);
  for (const text of ['a', 'b']) void thread.send(text);
  await vi.advanceTimersByTimeAsync(10);
  return thread;
}

/** The page that begins so many messages before the end. */
const page = (first: number) =>
  server.expectOne((call) => call.url.endsWith('/chat/7') && call.params.get('first') === String(first));

/** Nobody hears whether the message has arrived. */
async function lose(call: TestRequest) {
  call.error(new ProgressEvent('error'));
  await settle();
  page(0).error(new ProgressEvent('error'));
  await settle();
}

const posted = () => server.match((call) => call.url.endsWith('/chat/post'));

it('fills the gap that a lost connection has left, and drops an old copy that does not reach the new page', async () => {
  await store.set('chat:7', { id: 7, posts: range(1, 20) });
  const thread = open();
  await thread.restore();
  expect(ids(thread)).toHaveLength(20);
  void thread.refresh();
  await answer(0, range(101, 120));
  expect(ids(thread)).toEqual(range(101, 120).map(({ id }) => id));
  expect(thread.hasOlder()).toBe(true);

  void thread.refresh();
  await answer(0, range(141, 160));
  await answer(20, range(121, 140));
  await answer(40, range(101, 120));
  expect(ids(thread)).toEqual(range(101, 160).map(({ id }) => id));
});

it('an older page that a newer request has overtaken is dropped, and asked for again from the right place', async () => {
  const thread = open();
  void thread.refresh();
  await answer(0, range(41, 60));
  void thread.loadOlder();
  const late = server.expectOne((call) => call.params.get('first') === '20');
  thread.receive(post(61), true);
  void thread.refresh();
  late.flush({ id: 7, posts: range(21, 40) });
  await answer(0, range(42, 61));
  expect(ids(thread)).toEqual(range(41, 61).map(({ id }) => id));
  void thread.loadOlder();
  await answer(21, range(20, 40));
  expect(ids(thread)).toEqual(range(20, 61).map(({ id }) => id));
});

it.each([
  ['refuses', { status: 500, statusText: 'No' }],
  ['is lost', { status: 0, statusText: '' }],
])('gives a text back when the server %s, unless it got through after all', async (_case, failure) => {
  const thread = await enter();
  void thread.send('Oi');
  expect(texts(thread)).toEqual(['Oi']);
  await settle();
  const [call] = posted();
  if (failure.status) call.flush('', failure);
  else await lose(call);
  await settle();
  expect(texts(thread)).toEqual([]);
  expect(thread.draft().trimEnd()).toBe('Oi');
  expect(told).toHaveLength(1);

  thread.receive(post(1, { content: 'Oi', myPost: true }), true);
  expect(thread.draft().trimEnd()).toBe(failure.status ? 'Oi' : '');
});

it('a text leaves its bar with the space that a phone has put at its end', async () => {
  const thread = await enter();
  thread.write('Oi ');
  void thread.send(thread.draft());
  expect(thread.draft()).toBe('');
});

it('messages leave in their order, and stand there until their copies have come', async () => {
  const thread = await sendTwo();
  const [first, ...others] = posted();
  expect(first.request.body).toEqual({ chatId: 7, content: 'a', attachment: {} });
  expect(others).toHaveLength(0);
  first.flush('');
  await vi.advanceTimersByTimeAsync(1_000);
  expect(texts(thread)).toEqual(['a', 'b']);
  // The websocket was away, and the server has made something else of the text.
  await vi.advanceTimersByTimeAsync(3_000);
  const copy = post(1, { content: '<i>A!</i>', myPost: true });
  page(0).flush({ id: 7, posts: [copy] });
  await vi.advanceTimersByTimeAsync(10);
  expect(texts(thread)).toEqual(['<i>A!</i>', 'b']);
  posted()[0].flush('');
  thread.receive(post(2, { content: 'b', myPost: true }), true);
  await vi.advanceTimersByTimeAsync(10_000);
  expect(ids(thread)).toEqual([1, 2]);
  expect(texts(thread)).toHaveLength(2);
  server.verify();
});

it('without a websocket a message stays until the server shows it, and then lets the next one go', async () => {
  hasSocket = false;
  const thread = await sendTwo();
  posted()[0].flush('');
  // The server is a moment behind.
  page(0).flush({ id: 7, posts: [] });
  await vi.advanceTimersByTimeAsync(10);
  expect(texts(thread)).toEqual(['a', 'b']);
  void thread.refresh();
  page(0).flush({ id: 7, posts: [post(1, { content: 'a', myPost: true })] });
  await vi.advanceTimersByTimeAsync(10);
  expect(posted().map(({ request }): unknown => request.body)).toMatchObject([{ content: 'b' }]);
});

it('gives all refused texts back in their order, before what was typed since', async () => {
  const thread = await enter();
  for (const text of ['a', 'b']) void thread.send(text);
  thread.write('c');
  for (const content of ['a', 'b']) {
    await settle();
    const [call] = posted();
    expect(call.request.body).toMatchObject({ content });
    await lose(call);
  }
  expect(thread.draft().trimEnd()).toBe('a\nb\nc');
  thread.receive(post(1, { content: 'b', myPost: true }), true);
  expect(thread.draft().trimEnd()).toBe('a\nc');
});

it.each([false, true])(
  'sends a text again that was lost on its way, unless it has arrived: %s',
  async (isThere) => {
    const threads = TestBed.inject(Threads);
    const before = threads.open(7);
    void before.refresh();
    await answer(0, []);
    void before.send('Oi');
    await settle();
    await lose(posted()[0]);
    // The reader looks at another conversation meanwhile.
    threads.leave(7, before);
    const thread = threads.open(7);
    expect(thread.draft().trimEnd()).toBe('Oi');
    void thread.send('Oi');
    await settle();
    expect(posted()).toHaveLength(0);
    await answer(0, isThere ? [post(1, { content: 'Oi', myPost: true })] : []);
    expect(posted()).toHaveLength(isThere ? 0 : 1);
    expect(texts(thread)).toEqual(['Oi']);
  },
);

it('shows where the unread messages begin, also when they fill more than a page', async () => {
  const thread = open();
  void thread.refresh();
  await answer(0, range(81, 100, false));
  expect(thread.posts()).toHaveLength(0);
  await answer(20, [...range(61, 70), ...range(71, 80, false)]);
  expect(ids(thread)).toEqual(range(61, 100).map(({ id }) => id));
  expect(thread.unread()[0].id).toBe(71);
});

it('messages stay unread until the server has heard that they were read', async () => {
  const thread = open();
  void thread.refresh();
  await answer(0, [post(1)]);
  thread.markViewed();
  expect(thread.unread()).toHaveLength(0);
  server.expectOne({ method: 'PUT' }).flush('', { status: 500, statusText: 'No' });
  void thread.refresh();
  await answer(0, [post(1)]);
  expect(thread.unread()).toHaveLength(1);
});

it('a message without an answer is given back in time, and lets the next one go', async () => {
  const thread = await enter();
  vi.useFakeTimers();
  for (const text of ['a', 'b']) void thread.send(text);
  await vi.advanceTimersByTimeAsync(10);
  expect(posted().map(({ request }): unknown => request.body)).toMatchObject([{ content: 'a' }]);
  await vi.advanceTimersByTimeAsync(20_000);
  page(0).error(new ProgressEvent('error'));
  await vi.advanceTimersByTimeAsync(10);
  expect(thread.draft().trimEnd()).toBe('a');
  expect(posted().map(({ request }): unknown => request.body)).toMatchObject([{ content: 'b' }]);
});

it('after a reload, what was on its way goes out, but not what has arrived', async () => {
  await store.set('chat:7', { id: 7, posts: range(1, 2) });
  const before = await enter(range(1, 2));
  for (const text of ['a', 'b', 'c']) void before.send(text);
  await settle();
  posted();

  begin();
  const thread = TestBed.inject(Threads).open(7);
  await thread.restore();
  await settle();
  void thread.send('d');
  expect(texts(thread)).toEqual(['m1', 'm2', 'a', 'b', 'c', 'd']);
  const posts = [...range(1, 2), post(3, { content: 'a', myPost: true })];
  await answer(0, posts);
  for (const [i, content] of ['b', 'c', 'd'].entries()) {
    const [call] = posted();
    expect(call.request.body).toMatchObject({ content });
    thread.receive(post(4 + i, { content, myPost: true }), true);
    call.flush('');
    await settle();
  }
  expect(texts(thread)).toEqual(['m1', 'm2', 'a', 'b', 'c', 'd']);
  expect(thread.draft()).toBe('');
  server.verify();
});

it('shows what the device has kept also when the server has failed first', async () => {
  await store.set('chat:7', { id: 7, posts: range(1, 3) });
  const thread = open();
  const refreshing = thread.refresh();
  server.expectOne((call) => call.url.endsWith('/chat/7')).flush('', { status: 500, statusText: 'No' });
  await refreshing;
  await thread.restore();
  expect(ids(thread)).toEqual([1, 2, 3]);
});

it('of equal texts that came back without an answer, only those go out again that have not arrived', async () => {
  const thread = await enter();
  for (let i = 0; i < 3; i++) void thread.send('ok');
  for (let i = 0; i < 3; i++) {
    await settle();
    await lose(posted()[0]);
  }
  expect(thread.draft().trimEnd()).toBe('ok\nok\nok');
  void thread.send('ok\nok\nok');
  await settle();
  const copies = [1, 2].map((id) => post(id, { content: 'ok', myPost: true }));
  await answer(0, copies);
  expect(posted().map(({ request }): unknown => request.body)).toEqual([
    { chatId: 7, content: 'ok', attachment: {} },
  ]);
});

it('older messages come also when they were asked for before the newest ones', async () => {
  await store.set('chat:7', { id: 7, posts: range(21, 40) });
  const thread = open();
  await thread.restore();
  void thread.loadOlder();
  void thread.refresh();
  await answer(0, range(21, 40));
  await answer(20, range(1, 20));
  expect(ids(thread)).toHaveLength(40);
});

it('an older message with the same words is no copy of a new one, however late it comes', async () => {
  // Written at the desk since this phone was last here.
  const posts = [...range(1, 2), post(5, { content: 'Ok', myPost: true })];
  const thread = open();
  void thread.send('Ok');
  await settle();
  page(0).error(new ProgressEvent('error'));
  await settle();
  void thread.refresh();
  await answer(0, posts);
  await lose(posted()[0]);
  void thread.refresh();
  await answer(0, posts);
  expect(thread.draft().trimEnd()).toBe('Ok');
});

async function attach(thread: Thread) {
  const upload = TestBed.inject(Uploader).prepare(new File(['x'], 'x.pdf', { type: 'application/pdf' }));
  void thread.uploads.add(upload);
  await settle();
  server.expectOne((call) => call.url.endsWith('/storage/uploadChatAttachment')).flush({ id: 5 });
  await settle();
  return upload;
}

it('a file that is given up before its turn comes is not sent', async () => {
  const thread = await enter();
  void thread.send('Oi');
  await settle();
  const [text] = posted();
  thread.uploads.remove(await attach(thread));
  text.flush('');
  await settle();
  expect(posted()).toHaveLength(0);
});

it('a file that arrived without an answer is not sent again', async () => {
  const thread = await enter();
  const upload = await attach(thread);
  await lose(posted()[0]);
  void thread.uploads.retry(upload);
  await settle();
  await answer(0, [post(1, { myPost: true, attachment: { id: 5 } })]);
  expect(posted()).toHaveLength(0);
  expect(thread.uploads.all()).toHaveLength(0);
});

it('a file is no longer called lost once its message stands in the conversation', async () => {
  const thread = await enter();
  await attach(thread);
  await lose(posted()[0]);
  expect(thread.uploads.all().map(({ stage }) => stage())).toEqual(['failed']);
  void thread.refresh();
  await answer(0, [post(1, { myPost: true, attachment: { id: 5 } })]);
  expect(thread.uploads.all()).toHaveLength(0);
});

it('a message to a conversation that stands twice in the stack leaves the counter as it is', async () => {
  const thread = await enter();
  const menu = TestBed.inject(Menu);
  menu.leftMenu.set([{ title: '', podTOs: [{ podType: 'message', unread: 2 } as PodTO] }]);
  thread.receive(post(9), false);
  thread.receive(post(9), true);
  thread.markViewed();
  expect(menu.pods()[0].unread).toBe(2);
});
