import { HttpErrorResponse } from '@angular/common/http';
import { TestBed } from '@angular/core/testing';
import { provideTranslateService } from '@ngx-translate/core';
import { NEVER, type Observable, of, Subject } from 'rxjs';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { DatabaseStore } from '../../platform/device-stores';
import type { CommentTO } from '../../records/records';
import { Account } from '../../services/account';
import { STALE_DATA_PERIOD_AFTER_CHANGE_MS } from '../../services/app-events';
import { Busy } from '../../services/overlays/busy';
import { Messages } from '../../services/overlays/messages';
import { Api } from '../../services/server/api';
import { MemoryStore } from '../../testing/memory-store';
import { type CommentServerCalls, CommentThread } from './comment-thread';

class NoObserver {
  observe = vi.fn();
  unobserve = vi.fn();
  disconnect = vi.fn();
}
vi.stubGlobal('ResizeObserver', NoObserver);
vi.stubGlobal('IntersectionObserver', NoObserver);
HTMLElement.prototype.scrollIntoView = () => undefined;

// `shouldAdvanceTime` lets time pass while a test waits for the page to be drawn.
beforeEach(() => vi.useFakeTimers({ shouldAdvanceTime: true }));
afterEach(() => vi.useRealTimers());

const ana = { id: 1 };
const source: CommentServerCalls = {
  toListRequest: () => ['/list'],
  createPath: '/create',
  toDeletePath: () => '/1',
};

const waitForPromises = () => vi.advanceTimersByTimeAsync(1);
/** Waits until the server no longer returns stale data. */
const waitForFreshData = () => vi.advanceTimersByTimeAsync(STALE_DATA_PERIOD_AFTER_CHANGE_MS + 100);

/** Displays the comments of a post. Comments added to `stored` are in the server's next response. */
async function openThread(stored: CommentTO[], firstResponse?: Observable<CommentTO[]>) {
  /** The server's responses to new comments. The test decides when each response arrives. */
  const responses: Subject<CommentTO>[] = [];
  const [presentToast, closeToast] = [vi.fn(), vi.fn()];
  const list = () => of([...stored]);
  const post = () => (responses.push(new Subject()), responses.at(-1)!);
  TestBed.configureTestingModule({
    providers: [
      provideTranslateService(),
      { provide: Api, useValue: { get: () => firstResponse ?? list(), getList: list, post } },
      { provide: Account, useValue: { loggedUser: () => ana } },
      { provide: Busy, useValue: {} },
      { provide: DatabaseStore, useClass: MemoryStore },
      { provide: Messages, useValue: { presentToast, translate: String, closeOutdatedToast: closeToast } },
    ],
  });
  const fixture = TestBed.createComponent(CommentThread);
  fixture.componentRef.setInput('source', source);
  fixture.componentRef.setInput('id', 7);
  fixture.componentRef.setInput('count', stored.length);
  await fixture.whenStable();
  const page = fixture.nativeElement as HTMLElement;
  const readTexts = async () => {
    await fixture.whenStable();
    return [...page.querySelectorAll('.activity-description')].map(({ textContent }) => textContent);
  };
  return { fixture, comments: fixture.componentInstance, responses, readTexts, presentToast, closeToast };
}

/** Simulates a lost response to a comment that the server has not received. */
const loseResponse = async (response: Subject<CommentTO>) => {
  response.error(new HttpErrorResponse({ status: 504 }));
  await waitForFreshData();
  await waitForPromises();
};

it('a comment that the server rejects is put back into the message field', async () => {
  const { comments, responses, readTexts } = await openThread([{ id: 1, comment: 'old' }]);
  const send = (text: string) => {
    comments.storeCommentDraft(text);
    void comments.doComment(text);
  };
  send('first <i>');
  send('second');
  comments.storeCommentDraft('third');
  expect(await readTexts()).toEqual(['second', 'first <i>', 'old']);
  expect(comments.totalCommentCount()).toBe(3);

  responses[0].error(new Error('rejected'));
  await waitForPromises();
  responses[1].next({ id: 2, comment: 'second, stored', user: ana });
  await waitForPromises();
  expect(await readTexts()).toEqual(['second, stored', 'old']);
  expect(comments.totalCommentCount()).toBe(2);
  expect(comments.commentDraft()).toBe('first <i>\nthird');
});

it('a refresh adds new comments by other people and removes deleted comments', async () => {
  const bruno = { id: 2 };
  const stored: CommentTO[] = [];
  const { fixture, comments, responses, readTexts } = await openThread(stored);
  /** Changes the comments on the server, and then refreshes the displayed list. */
  const changeAndRefresh = async (...change: [start: number, count: number, ...comments: CommentTO[]]) => {
    stored.splice(...change);
    fixture.componentRef.setInput('count', (comments.count() ?? 0) + 10);
    await fixture.whenStable();
    await waitForPromises();
    return await readTexts();
  };
  const [one, two] = [
    { id: 1, comment: 'one', user: bruno },
    { id: 2, comment: 'two' },
  ];
  expect(await changeAndRefresh(0, 0, two, one)).toEqual(['two', 'one']);
  void comments.doComment('mine');
  await waitForPromises();
  const mine: CommentTO = { id: 3, comment: 'mine', user: ana };
  responses[0].next(mine);
  await waitForPromises();
  expect(await readTexts()).toEqual(['mine', 'two', 'one']);
  await waitForFreshData();
  const four = { id: 4, comment: 'four', user: bruno };
  expect(await changeAndRefresh(0, 1, four, mine)).toEqual(['four', 'mine', 'one']);
  expect(await changeAndRefresh(1, 1)).toEqual(['four', 'one']);
});

it('the number of comments includes the comments that the user has just added', async () => {
  const { fixture, comments, responses } = await openThread([{ id: 1, comment: 'old' }]);
  fixture.componentRef.setInput('source', { ...source, isPaged: true });
  await fixture.whenStable();
  void comments.doComment('one');
  await waitForPromises();
  responses[0].next({ id: 2, comment: 'one' });
  await waitForPromises();
  void comments.doComment('two');
  expect(comments.totalCommentCount()).toBe(3);
  fixture.componentRef.setInput('count', 6);
  expect(comments.totalCommentCount()).toBe(7);
});

it('a rejected comment is in the message field when the user returns to the page', async () => {
  const { fixture, comments, responses, presentToast } = await openThread([]);
  void comments.doComment('late');
  await waitForPromises();
  fixture.destroy();
  responses[0].error(new Error('rejected'));
  await waitForPromises();
  const reopened = TestBed.createComponent(CommentThread);
  reopened.componentRef.setInput('source', source);
  reopened.componentRef.setInput('id', 7);
  expect(reopened.componentInstance.commentDraft().trimEnd()).toBe('late');
  expect(presentToast).toHaveBeenCalledOnce();
});

it('if sending a comment has timed out, the message field is cleared when the comment appears in the list', async () => {
  const mention: CommentTO = { comment: 'Oi, <i class="directory-mention 2">Rui</i>', user: ana };
  const stored: CommentTO[] = [{ id: 1, ...mention }];
  const { fixture, comments, responses, readTexts, closeToast } = await openThread(stored);
  void comments.doComment('Oi, @rui');
  await waitForPromises();
  await loseResponse(responses[0]);
  expect(comments.commentDraft().trimEnd()).toBe('Oi, @rui');
  expect(closeToast).not.toHaveBeenCalled();
  stored.unshift({ id: 2, ...mention });
  await waitForFreshData();
  fixture.componentRef.setInput('count', 10);
  await vi.waitFor(() => expect(closeToast).toHaveBeenCalledOnce());
  expect(comments.commentDraft()).toBe('');
  expect(await readTexts()).toHaveLength(2);
});

it('if two of three identical comments time out, both texts are put back into the message field', async () => {
  const stored: CommentTO[] = [];
  const { comments, responses, readTexts } = await openThread(stored);
  for (let i = 0; i < 3; i++) void comments.doComment('ok');
  await waitForPromises();
  await loseResponse(responses[0]);
  await vi.waitFor(() => expect(responses).toHaveLength(2));
  stored.unshift({ id: 2, comment: 'ok', user: ana });
  // Some servers return a new comment without its author.
  responses[1].next({ id: 2, comment: 'ok' });
  await vi.waitFor(() => expect(responses).toHaveLength(3));
  await loseResponse(responses[2]);
  expect(await readTexts()).toEqual(['ok']);
  expect(comments.commentDraft().trimEnd()).toBe('ok\nok');
});

it('an older comment with the same text does not count as the failed comment when it loads later', async () => {
  const stored: CommentTO[] = [{ id: 20, comment: 'old' }];
  const { fixture, comments, responses } = await openThread(stored);
  void comments.doComment('Feito');
  await waitForPromises();
  await loseResponse(responses[0]);
  stored.push({ id: 3, comment: 'Feito', user: ana });
  fixture.componentRef.setInput('count', 10);
  await fixture.whenStable();
  expect(comments.commentDraft().trimEnd()).toBe('Feito');
  void comments.doComment(comments.commentDraft());
  await vi.waitFor(() => expect(responses).toHaveLength(2));
});

it('a comment can be sent again even if an older comment has the same text', async () => {
  const { comments, responses } = await openThread([{ id: 1, comment: 'Parabéns!', user: ana }], NEVER);
  void comments.doComment('Parabéns!');
  await waitForPromises();
  await loseResponse(responses[0]);
  expect(comments.commentDraft().trimEnd()).toBe('Parabéns!');
  await waitForFreshData();
  void comments.doComment(comments.commentDraft());
  await vi.waitFor(() => expect(responses).toHaveLength(2));
  expect(comments.commentDraft()).toBe('');
});
