import { provideHttpClient } from '@angular/common/http';
import {
  HttpTestingController,
  provideHttpClientTesting,
  type TestRequest,
} from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { DatabaseStore, PreferencesStore } from '../../../platform/device-stores';
import { normalizeChatPost } from '../../../records/chat-records';
import type { ChatPostTO, PodTO } from '../../../records/records';
import { STALE_DATA_PERIOD_AFTER_CHANGE_MS } from '../../../services/app-events';
import { Uploader } from '../../../services/files/uploader';
import { Menu } from '../../../services/menu';
import { Messages } from '../../../services/overlays/messages';
import { SocketService } from '../../../services/server/socket';
import { MemoryStore } from '../../../testing/memory-store';
import { Thread } from './thread';
import { Threads } from './threads';

const waitForPromises = () => vi.advanceTimersByTimeAsync(1);
/** Waits until the server no longer returns stale data. */
const waitForFreshData = () => vi.advanceTimersByTimeAsync(STALE_DATA_PERIOD_AFTER_CHANGE_MS + 100);
const post = (id: number, fields = {}) =>
  normalizeChatPost({
    id,
    chatId: 7,
    createdOn: id * 1000,
    content: `m${id}`,
    createdBy: { id: 2 },
    ...fields,
  });
/** Creates messages with the ids from `from` to `to`. */
const createPosts = (from: number, to: number, readed = true) =>
  Array.from({ length: to - from + 1 }, (_, i) => post(from + i, { readed }));

let server: HttpTestingController;
let store: MemoryStore;
let hasSocket = true;
const toasts: string[] = [];

beforeEach(() => {
  vi.useFakeTimers();
  store = new MemoryStore();
  toasts.length = 0;
  hasSocket = true;
  startApp();
});

/** Simulates a start or reload of the app. */
function startApp() {
  dispatchEvent(new Event('pagehide'));
  TestBed.resetTestingModule();
  TestBed.configureTestingModule({
    providers: [
      provideHttpClient(),
      provideHttpClientTesting(),
      { provide: DatabaseStore, useValue: store },
      { provide: PreferencesStore, useValue: new MemoryStore() },
      { provide: Messages, useValue: { presentToast: (phrase: string) => toasts.push(phrase) } },
      { provide: SocketService, useValue: { isConnectionOpen: () => hasSocket } },
    ],
  });
  server = TestBed.inject(HttpTestingController);
}

afterEach(() => vi.useRealTimers());

const createThread = () => TestBed.runInInjectionContext(() => new Thread(() => 7));
const ids = (thread: Thread) => thread.posts().map(({ id }) => id);
const texts = (thread: Thread) => thread.displayedPosts().map(({ content }) => content);

async function respondWithPage(first: number, posts: object[]) {
  expectPageRequest(first).flush({ id: 7, posts });
  await waitForPromises();
}

/** Opens a conversation and loads its newest messages. */
async function openLoadedThread(posts: object[] = []) {
  const thread = createThread();
  void thread.refreshPosts();
  await respondWithPage(0, posts);
  return thread;
}

/** Opens a conversation and sends two messages. The second message waits until the first one has been sent. */
async function sendTwoMessages() {
  const thread = createThread();
  void thread.refreshPosts();
  expectPageRequest(0).flush({ id: 7, posts: [] });
  await vi.advanceTimersByTimeAsync(10);
  for (const text of ['a', 'b']) void thread.sendText(text);
  await vi.advanceTimersByTimeAsync(10);
  return thread;
}

/** Expects a request for messages that skips the `first` newest messages. */
const expectPageRequest = (first: number) =>
  server.expectOne((call) => call.url.endsWith('/chat/7') && call.params.get('first') === String(first));

/** Simulates a lost response. Both searches for the message fail, too. */
async function loseResponse(call: TestRequest) {
  call.error(new ProgressEvent('error'));
  await waitForPromises();
  await failBothSearches();
}

/** After a lost response, the app searches for the message at once, and again when the server returns fresh data. */
async function failBothSearches() {
  expectPageRequest(0).error(new ProgressEvent('error'));
  await waitForFreshData();
  expectPageRequest(0).error(new ProgressEvent('error'));
  await waitForPromises();
}

const takeSendRequests = () => server.match((call) => call.url.endsWith('/chat/post'));

it.each([19, 50])(
  'all older messages can be loaded from a server that returns %i at a time',
  async (count) => {
    const stored = createPosts(1, 120);
    const respondFrom = (first: number) =>
      respondWithPage(first, stored.slice(0, stored.length - first).slice(-count));
    const thread = createThread();
    void thread.refreshPosts();
    await respondFrom(0);
    while (thread.hasOlderPosts()) {
      void thread.loadOlderPosts();
      await respondFrom(thread.posts().length);
    }
    expect(ids(thread)).toEqual(stored.map(({ id }) => id));
  },
);

it('a refresh of the conversation loads all messages that the user has missed', async () => {
  await store.set('chat:7', { id: 7, posts: createPosts(1, 20) });
  const thread = createThread();
  await thread.restoreStoredPosts();
  expect(ids(thread)).toHaveLength(20);
  void thread.refreshPosts();
  await respondWithPage(0, createPosts(101, 120));
  expect(ids(thread)).toEqual(createPosts(101, 120).map(({ id }) => id));
  expect(thread.hasOlderPosts()).toBe(true);

  void thread.refreshPosts();
  await respondWithPage(0, createPosts(141, 160));
  await respondWithPage(20, createPosts(121, 140));
  await respondWithPage(40, createPosts(101, 120));
  expect(ids(thread)).toEqual(createPosts(101, 160).map(({ id }) => id));
});

it('the addresses of older files are renewed in a conversation that has been open for a long time', async () => {
  const createPhotos = (signature: string) =>
    createPosts(1, 20).map((photo) => ({ ...photo, attachment: { id: photo.id, s3FileName: signature } }));
  const thread = await openLoadedThread(createPosts(21, 40));
  void thread.loadOlderPosts();
  await respondWithPage(20, createPhotos('old'));
  const refresh = async () => {
    void thread.refreshPosts();
    await respondWithPage(0, createPosts(21, 40));
  };
  await refresh();
  server.verify();
  await vi.advanceTimersByTimeAsync(10 * 60_000);
  await refresh();
  await respondWithPage(20, createPhotos('new'));
  expect(thread.posts()[0].attachment?.s3FileName).toBe('new');
});

it('if a refresh starts while older messages are loading, they are loaded again after the refresh', async () => {
  const thread = createThread();
  void thread.refreshPosts();
  await respondWithPage(0, createPosts(41, 60));
  void thread.loadOlderPosts();
  const late = server.expectOne((call) => call.params.get('first') === '20');
  thread.addReceivedPost(post(61), true);
  void thread.refreshPosts();
  late.flush({ id: 7, posts: createPosts(21, 40) });
  await respondWithPage(0, createPosts(42, 61));
  expect(ids(thread)).toEqual(createPosts(41, 61).map(({ id }) => id));
  void thread.loadOlderPosts();
  await respondWithPage(21, createPosts(20, 40));
  expect(ids(thread)).toEqual(createPosts(20, 61).map(({ id }) => id));
});

it.each([
  ['the server rejects the text', { status: 500, statusText: 'No' }],
  ["the server's response is lost", { status: 0, statusText: '' }],
])('a sent text is restored to the message field when %s', async (_case, failure) => {
  const thread = await openLoadedThread();
  void thread.sendText('Oi');
  expect(texts(thread)).toEqual(['Oi']);
  await waitForPromises();
  const [call] = takeSendRequests();
  if (failure.status) call.flush('', failure);
  else await loseResponse(call);
  await waitForPromises();
  expect(texts(thread)).toEqual([]);
  expect(thread.messageDraft().trimEnd()).toBe('Oi');
  expect(toasts).toHaveLength(1);

  thread.addReceivedPost(post(1, { content: 'Oi', myPost: true }), true);
  expect(thread.messageDraft().trimEnd()).toBe(failure.status ? 'Oi' : '');
});

it('sending a message clears the message field even if the text ends with a space', async () => {
  const thread = await openLoadedThread();
  thread.writeMessageDraft('Oi ');
  void thread.sendText(thread.messageDraft());
  expect(thread.messageDraft()).toBe('');
});

it('a message is displayed as pending until the server returns it', async () => {
  const thread = await sendTwoMessages();
  const [first, ...others] = takeSendRequests();
  expect(first.request.body).toEqual({ chatId: 7, content: 'a', attachment: {} });
  expect(others).toHaveLength(0);
  first.flush('');
  await waitForPromises();
  const [second] = takeSendRequests();
  expect(second.request.body).toMatchObject({ content: 'b' });
  expect(texts(thread)).toEqual(['a', 'b']);
  // The websocket doesn't return the message. The next refresh returns it with a changed text.
  await vi.advanceTimersByTimeAsync(3_000);
  const copy = post(1, { content: '<i>A!</i>', myPost: true });
  expectPageRequest(0).flush({ id: 7, posts: [copy] });
  await vi.advanceTimersByTimeAsync(10);
  expect(texts(thread)).toEqual(['<i>A!</i>', 'b']);
  second.flush('');
  thread.addReceivedPost(post(2, { content: 'b', myPost: true }), true);
  await vi.advanceTimersByTimeAsync(10_000);
  expect(ids(thread)).toEqual([1, 2]);
  expect(texts(thread)).toHaveLength(2);
  server.verify();
});

it('without a websocket, a message stays pending until a refresh returns it', async () => {
  hasSocket = false;
  const thread = await sendTwoMessages();
  takeSendRequests()[0].flush('');
  // The server returns stale data.
  expectPageRequest(0).flush({ id: 7, posts: [] });
  await vi.advanceTimersByTimeAsync(10);
  expect(texts(thread)).toEqual(['a', 'b']);
  await vi.advanceTimersByTimeAsync(3_000);
  expectPageRequest(0).flush({ id: 7, posts: [post(1, { myPost: true })] });
  await vi.advanceTimersByTimeAsync(10);
  expect(texts(thread)).toEqual(['m1', 'b']);
});

it('if the server does not respond, unsent texts are restored to the message field in order', async () => {
  const thread = await openLoadedThread();
  for (const text of ['a', 'b']) void thread.sendText(text);
  thread.writeMessageDraft('c');
  for (const content of ['a', 'b']) {
    await waitForPromises();
    const [call] = takeSendRequests();
    expect(call.request.body).toMatchObject({ content });
    await loseResponse(call);
  }
  expect(thread.messageDraft().trimEnd()).toBe('a\nb\nc');
  thread.addReceivedPost(post(1, { content: 'b', myPost: true }), true);
  expect(thread.messageDraft().trimEnd()).toBe('a\nc');
});

it.each([false, true])(
  'sending a restored text again creates no duplicate (the server already has the text: %s)',
  async (isThere) => {
    const threads = TestBed.inject(Threads);
    const before = threads.openThread(7);
    void before.refreshPosts();
    await respondWithPage(0, []);
    void before.sendText('Oi');
    await waitForPromises();
    await loseResponse(takeSendRequests()[0]);
    // The user closes the conversation and opens it again.
    threads.removeThreadIfAllMessagesAreSent(7, before);
    const thread = threads.openThread(7);
    expect(thread.messageDraft().trimEnd()).toBe('Oi');
    void thread.sendText('Oi');
    await waitForFreshData();
    expect(takeSendRequests()).toHaveLength(0);
    await respondWithPage(0, isThere ? [post(1, { content: 'Oi', myPost: true })] : []);
    expect(takeSendRequests()).toHaveLength(isThere ? 0 : 1);
    expect(texts(thread)).toEqual(['Oi']);
  },
);

it('the first unread message is found even if there is more than one page of unread messages', async () => {
  const thread = createThread();
  void thread.refreshPosts();
  await respondWithPage(0, createPosts(81, 100, false));
  expect(thread.posts()).toHaveLength(0);
  await respondWithPage(20, [...createPosts(61, 70), ...createPosts(71, 80, false)]);
  expect(ids(thread)).toEqual(createPosts(61, 100).map(({ id }) => id));
  expect(thread.unreadPosts()[0].id).toBe(71);
});

it('messages become unread again if the server could not mark them as read', async () => {
  const thread = createThread();
  void thread.refreshPosts();
  await respondWithPage(0, [post(1)]);
  thread.markAllPostsAsRead();
  expect(thread.unreadPosts()).toHaveLength(0);
  server.expectOne({ method: 'PUT' }).flush('', { status: 500, statusText: 'No' });
  void thread.refreshPosts();
  await respondWithPage(0, [post(1)]);
  expect(thread.unreadPosts()).toHaveLength(1);
});

it('a message is restored to the message field if the server does not respond within 20 seconds', async () => {
  const thread = await openLoadedThread();
  for (const text of ['a', 'b']) void thread.sendText(text);
  await vi.advanceTimersByTimeAsync(10);
  expect(takeSendRequests().map(({ request }): unknown => request.body)).toMatchObject([{ content: 'a' }]);
  await vi.advanceTimersByTimeAsync(20_000);
  // The search for the message gets no response, either.
  expectPageRequest(0);
  expect(thread.messageDraft().trimEnd()).toBe('a');
  expect(takeSendRequests().map(({ request }): unknown => request.body)).toMatchObject([{ content: 'b' }]);
});

it('pending messages are sent after a reload unless the server already has them', async () => {
  await store.set('chat:7', { id: 7, posts: createPosts(1, 2) });
  const before = await openLoadedThread(createPosts(1, 2));
  for (const text of ['a', 'b', 'c']) void before.sendText(text);
  await waitForPromises();
  takeSendRequests();

  startApp();
  const thread = TestBed.inject(Threads).openThread(7);
  await thread.restoreStoredPosts();
  await waitForPromises();
  void thread.sendText('d');
  expect(texts(thread)).toEqual(['m1', 'm2', 'a', 'b', 'c', 'd']);
  await waitForFreshData();
  const posts = [...createPosts(1, 2), post(3, { content: 'a', myPost: true })];
  await respondWithPage(0, posts);
  for (const [i, content] of ['b', 'c', 'd'].entries()) {
    const [call] = takeSendRequests();
    expect(call.request.body).toMatchObject({ content });
    thread.addReceivedPost(post(4 + i, { content, myPost: true }), true);
    call.flush('');
    await waitForPromises();
  }
  expect(texts(thread)).toEqual(['m1', 'm2', 'a', 'b', 'c', 'd']);
  expect(thread.messageDraft()).toBe('');
  server.verify();
});

it('a conversation displays the messages stored on the device if the server fails', async () => {
  await store.set('chat:7', { id: 7, posts: createPosts(1, 3) });
  const thread = createThread();
  const refreshing = thread.refreshPosts();
  server.expectOne((call) => call.url.endsWith('/chat/7')).flush('', { status: 500, statusText: 'No' });
  await refreshing;
  await thread.restoreStoredPosts();
  expect(ids(thread)).toEqual([1, 2, 3]);
});

it.each([
  ['first and second', [0, 1]],
  ['first and third', [0, 2]],
  ['second and third', [1, 2]],
])('the %s of three equal messages are restored if they never reach the server', async (_case, lost) => {
  const thread = await openLoadedThread();
  for (let i = 0; i < 3; i++) void thread.sendText('ok');
  const posts: ChatPostTO[] = [];
  const respondWithPages = async () => {
    for (const call of server.match((call) => call.url.endsWith('/chat/7')))
      if (!call.cancelled) call.flush({ id: 7, posts });
    await waitForPromises();
  };
  for (let i = 0; i < 3; i++) {
    await respondWithPages();
    const [call] = takeSendRequests();
    if (lost.includes(i)) call.error(new ProgressEvent('error'));
    else {
      posts.push(post(i + 1, { content: 'ok', myPost: true }));
      call.flush('');
      thread.addReceivedPost(posts[0], true);
    }
    await waitForPromises();
    await respondWithPages();
    await waitForFreshData();
    await respondWithPages();
  }
  expect(texts(thread)).toEqual(['ok']);
  expect(thread.messageDraft().trimEnd()).toBe('ok\nok');
});

it('if the responses to three messages were lost, sending them again leaves out the one that had arrived', async () => {
  const thread = await openLoadedThread();
  for (const text of ['a', 'b', 'c']) void thread.sendText(text);
  for (let i = 0; i < 3; i++) {
    await waitForPromises();
    await loseResponse(takeSendRequests()[0]);
  }
  void thread.sendText(thread.messageDraft());
  await waitForFreshData();
  await respondWithPage(0, [post(1, { content: 'b', myPost: true })]);
  expect(takeSendRequests().map(({ request }): unknown => request.body)).toMatchObject([{ content: 'a\nc' }]);
});

it('older messages are loaded even if the user scrolls up before the newest messages have loaded', async () => {
  await store.set('chat:7', { id: 7, posts: createPosts(21, 40) });
  const thread = createThread();
  await thread.restoreStoredPosts();
  void thread.loadOlderPosts();
  void thread.refreshPosts();
  await respondWithPage(0, createPosts(21, 40));
  await respondWithPage(20, createPosts(1, 20));
  expect(ids(thread)).toHaveLength(40);
});

describe('in a conversation that has failed to load', () => {
  // The last message was sent from another device.
  const posts = [...createPosts(1, 2), post(5, { content: 'Ok', myPost: true })];
  const sendAfterFailure = async () => {
    const thread = createThread();
    void thread.refreshPosts();
    expectPageRequest(0).error(new ProgressEvent('error'));
    await waitForPromises();
    void thread.sendText('Ok');
    await waitForPromises();
    return thread;
  };

  it.each([
    [
      'a message is displayed only once if the server has it but the response was lost',
      [post(6, { content: 'Ok', myPost: true })],
      '',
    ],
    ['a message that never reached the server is restored to the message field', [], 'Ok'],
  ])('%s', async (_case, arrived, draft) => {
    const thread = await sendAfterFailure();
    await respondWithPage(0, posts);
    takeSendRequests()[0].error(new ProgressEvent('error'));
    await waitForPromises();
    await respondWithPage(0, [...posts, ...arrived]);
    if (!arrived.length) {
      await waitForFreshData();
      await respondWithPage(0, posts);
    }
    expect(texts(thread)).toEqual(['m1', 'm2', 'Ok', ...arrived.map(({ content }) => content)]);
    expect(thread.messageDraft().trimEnd()).toBe(draft);
  });

  it("a message is not sent as long as the conversation can't be loaded", async () => {
    const thread = await sendAfterFailure();
    expectPageRequest(0).error(new ProgressEvent('error'));
    await waitForPromises();
    expect(takeSendRequests()).toHaveLength(0);
    expect(thread.messageDraft().trimEnd()).toBe('Ok');
    expect(toasts).toHaveLength(1);
  });
});

async function startUpload(thread: Thread) {
  const upload = TestBed.inject(Uploader).createUpload(new File(['x'], 'x.pdf', { type: 'application/pdf' }));
  void thread.uploads.addAndStartUpload(upload);
  await waitForPromises();
  const request = server.expectOne((call) => call.url.endsWith('/storage/uploadChatAttachment'));
  return { upload, request };
}

async function attachFile(thread: Thread) {
  const { upload, request } = await startUpload(thread);
  request.flush({ id: 5 });
  await waitForPromises();
  return upload;
}

it.each([
  ['takes longer than 10 seconds', () => vi.advanceTimersByTimeAsync(1_000)],
  [
    'is still running when the user leaves the app',
    () => {
      const hidden = vi.spyOn(document, 'hidden', 'get').mockReturnValue(true);
      document.dispatchEvent(new Event('visibilitychange'));
      hidden.mockRestore();
      return waitForPromises();
    },
  ],
])('a text is sent before an earlier file if the upload of the file %s', async (_case, endWait) => {
  const thread = await openLoadedThread();
  const { request } = await startUpload(thread);
  void thread.sendText('Olha');
  await vi.advanceTimersByTimeAsync(9_500);
  expect(takeSendRequests()).toHaveLength(0);
  await endWait();
  const [text] = takeSendRequests();
  expect(text.request.body).toMatchObject({ content: 'Olha' });
  request.flush({ id: 5 });
  text.flush('');
  await waitForPromises();
  expect(takeSendRequests().map(({ request }): unknown => request.body)).toMatchObject([
    { attachment: { id: 5 } },
  ]);
});

it('a file is not sent if the user cancels it while an earlier message is being sent', async () => {
  const thread = await openLoadedThread();
  void thread.sendText('Oi');
  await waitForPromises();
  const [text] = takeSendRequests();
  thread.uploads.cancelAndRemoveUpload(await attachFile(thread));
  text.flush('');
  await waitForPromises();
  expect(takeSendRequests()).toHaveLength(0);
});

it('trying to send a file again does not send it twice if the server already has it', async () => {
  const thread = await openLoadedThread();
  const upload = await attachFile(thread);
  await loseResponse(takeSendRequests()[0]);
  void thread.uploads.startOrRetryUpload(upload);
  await waitForPromises();
  await respondWithPage(0, [post(1, { myPost: true, attachment: { id: 5 } })]);
  expect(takeSendRequests()).toHaveLength(0);
  expect(thread.uploads.all()).toHaveLength(0);
});

it('a file marked as failed is removed from the message bar when a refresh finds it in the conversation', async () => {
  const thread = await openLoadedThread();
  await attachFile(thread);
  await loseResponse(takeSendRequests()[0]);
  expect(thread.uploads.all().map(({ stage }) => stage())).toEqual(['failed']);
  void thread.refreshPosts();
  await respondWithPage(0, [post(1, { myPost: true, attachment: { id: 5 } })]);
  expect(thread.uploads.all()).toHaveLength(0);
});

it('messages in the open conversation are not counted as unread in the menu', async () => {
  const thread = await openLoadedThread();
  const menu = TestBed.inject(Menu);
  menu.leftMenu.set([{ title: '', podTOs: [{ podType: 'message', unread: 2 } as PodTO] }]);
  thread.addReceivedPost(post(9), false);
  thread.addReceivedPost(post(9), true);
  thread.markAllPostsAsRead();
  expect(menu.pods()[0].unread).toBe(2);
});
