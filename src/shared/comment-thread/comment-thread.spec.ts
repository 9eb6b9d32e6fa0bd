import { HttpErrorResponse } from '@angular/common/http';
import { TestBed } from '@angular/core/testing';
import { provideTranslateService } from '@ngx-translate/core';
import { NEVER, type Observable, of, Subject } from 'rxjs';
import { afterEach, expect, it, vi } from 'vitest';
import { GeneralStore } from '../../platform/store';
import type { CommentTO } from '../../records/records';
import { Account } from '../../services/account';
import { Api } from '../../services/api';
import { getStaleReadsEnd } from '../../services/app-events';
import { Busy } from '../../services/busy';
import { Messages } from '../../services/messages';
import { MemoryStore } from '../../testing/memory-store';
import { CommentThread } from './comment-thread';

class NoObserver {
  observe = vi.fn();
  unobserve = vi.fn();
  disconnect = vi.fn();
}
vi.stubGlobal('ResizeObserver', NoObserver);
vi.stubGlobal('IntersectionObserver', NoObserver);
HTMLElement.prototype.scrollIntoView = () => undefined;

afterEach(() => void vi.restoreAllMocks());

const settle = () => new Promise((resolve) => setTimeout(resolve));

async function thread(stored: CommentTO[], first?: Observable<CommentTO[]>) {
  const answers: Subject<CommentTO>[] = [];
  const [toast, withdraw] = [vi.fn(), vi.fn()];
  const list = () => of([...stored]);
  const post = () => (answers.push(new Subject()), answers.at(-1)!);
  TestBed.configureTestingModule({
    providers: [
      provideTranslateService(),
      { provide: Api, useValue: { get: () => first ?? list(), getList: list, post } },
      { provide: Account, useValue: { loggedUser: () => ({ id: 1 }) } },
      { provide: Busy, useValue: {} },
      { provide: GeneralStore, useClass: MemoryStore },
      { provide: Messages, useValue: { presentToast: toast, translate: String, withdraw } },
    ],
  });
  const fixture = TestBed.createComponent(CommentThread);
  fixture.componentRef.setInput('source', { list: () => ['/list'], create: '/create', remove: () => '/1' });
  fixture.componentRef.setInput('id', 7);
  fixture.componentRef.setInput('count', stored.length);
  await fixture.whenStable();
  const page = fixture.nativeElement as HTMLElement;
  const shown = async () => {
    await fixture.whenStable();
    return [...page.querySelectorAll('.activity-description')].map(({ textContent }) => textContent);
  };
  return { fixture, comments: fixture.componentInstance, answers, shown, toast, withdraw };
}

it('replaces and removes each comment on its way by itself, one after the other', async () => {
  const { comments, answers, shown } = await thread([{ id: 1, comment: 'old' }]);
  const send = (text: string) => {
    comments.write(text);
    void comments.doComment(text);
  };
  send('first <i>');
  send('second');
  comments.write('third');
  expect(await shown()).toEqual(['second', 'first <i>', 'old']);
  expect(comments.total()).toBe(3);

  answers[0].error(new Error('refused'));
  await settle();
  answers[1].next({ id: 2, comment: 'second, stored', user: { id: 1 } });
  await settle();
  expect(await shown()).toEqual(['second, stored', 'old']);
  expect(comments.total()).toBe(2);
  expect(comments.draft()).toBe('first <i>\nthird');
});

it('keeps to what others write and take away, also of what was written here', async () => {
  const bruno = { id: 2 };
  const all: CommentTO[] = [];
  const { fixture, comments, answers, shown } = await thread(all);
  const others = async (...change: [start: number, count: number, ...comments: CommentTO[]]) => {
    all.splice(...change);
    fixture.componentRef.setInput('count', (comments.count() ?? 0) + 10);
    await fixture.whenStable();
    await settle();
    return await shown();
  };
  expect(await others(0, 0, { id: 2, comment: 'two' }, { id: 1, comment: 'one', user: bruno })).toEqual([
    'two',
    'one',
  ]);
  void comments.doComment('mine');
  await settle();
  const mine: CommentTO = { id: 3, comment: 'mine', user: { id: 1 } };
  answers[0].next(mine);
  await settle();
  // The server lists it late.
  expect(await shown()).toEqual(['mine', 'two', 'one']);
  vi.spyOn(performance, 'now').mockReturnValue(getStaleReadsEnd());
  expect(await others(0, 1, { id: 4, comment: 'four', user: bruno }, mine)).toEqual(['four', 'mine', 'one']);
  expect(await others(1, 1)).toEqual(['four', 'one']);
});

it('counts what was written here until the record that comes knows of it', async () => {
  const { fixture, comments, answers } = await thread([{ id: 1, comment: 'old' }]);
  fixture.componentRef.setInput('source', { ...comments.source(), paged: true });
  await fixture.whenStable();
  void comments.doComment('one');
  await settle();
  answers[0].next({ id: 2, comment: 'one' });
  await settle();
  void comments.doComment('two');
  expect(comments.total()).toBe(3);
  fixture.componentRef.setInput('count', 6);
  expect(comments.total()).toBe(7);
});

it('keeps a comment that is refused after its screen was left', async () => {
  const { fixture, comments, answers, toast } = await thread([]);
  void comments.doComment('late');
  await settle();
  fixture.destroy();
  answers[0].error(new Error('refused'));
  await settle();
  const again = TestBed.createComponent(CommentThread);
  again.componentRef.setInput('source', { list: () => ['/list'], create: '/create', remove: () => '/1' });
  again.componentRef.setInput('id', 7);
  expect(again.componentInstance.draft().trimEnd()).toBe('late');
  expect(toast).toHaveBeenCalledOnce();
});

it('sends a comment without an answer again only if it has not arrived', async () => {
  const ana = { id: 1 };
  const stored: CommentTO[] = [{ id: 1, comment: 'Oi, <i class="directory-mention 2">Rui</i>', user: ana }];
  const { comments, answers, shown, withdraw } = await thread(stored);
  for (const hasArrived of [false, true]) {
    void comments.doComment('Oi, @rui');
    await settle();
    if (hasArrived) stored.unshift({ ...stored[0], id: 2 });
    await settle();
    answers.at(-1)?.error(new HttpErrorResponse({ status: 504 }));
    await vi.waitFor(() => expect(comments.draft().trimEnd()).toBe(hasArrived ? '' : 'Oi, @rui'));
    // The message of the failure is no longer true.
    await vi.waitFor(() => expect(withdraw).toHaveBeenCalledTimes(hasArrived ? 2 : 0));
  }
  expect(answers).toHaveLength(2);
  expect(await shown()).toHaveLength(2);
  expect(comments.draft()).toBe('');
});

it('the same comment three times without an answer stands there as often as it was sent', async () => {
  const ana = { id: 1 };
  const stored: CommentTO[] = [];
  const { comments, answers, shown } = await thread(stored);
  for (let i = 0; i < 3; i++) void comments.doComment('ok');
  // Two of them arrive, one of these with an answer.
  for (let id = 1; id <= 3; id++) {
    await settle();
    const comment = { id, comment: 'ok', user: ana };
    if (id < 3) stored.unshift(comment);
    if (id === 1) answers[0].next(comment);
    else answers[id - 1].error(new HttpErrorResponse({ status: 0 }));
  }
  await settle();
  expect(await shown()).toEqual(['ok', 'ok']);
  expect(comments.draft().trimEnd()).toBe('ok');
  void comments.doComment('ok');
  await settle();
  expect(answers).toHaveLength(4);
});

it('takes no older comment with the same words, which was not on show yet, for what was sent', async () => {
  const { comments, answers } = await thread([{ id: 1, comment: 'Parabéns!', user: { id: 1 } }], NEVER);
  void comments.doComment('Parabéns!');
  await settle();
  answers[0].error(new HttpErrorResponse({ status: 504 }));
  await settle();
  expect(comments.draft().trimEnd()).toBe('Parabéns!');
  void comments.doComment(comments.draft());
  await settle();
  expect(answers).toHaveLength(2);
  expect(comments.draft()).toBe('');
});
