import { HttpErrorResponse } from '@angular/common/http';
import { TestBed } from '@angular/core/testing';
import { provideTranslateService } from '@ngx-translate/core';
import { NEVER, type Observable, of, Subject } from 'rxjs';
import { expect, it, vi } from 'vitest';
import { GeneralStore } from '../../platform/store';
import type { CommentTO } from '../../records/records';
import { Account } from '../../services/account';
import { Api } from '../../services/api';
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

const settle = () => new Promise((resolve) => setTimeout(resolve));

async function thread(stored: CommentTO[], first?: Observable<CommentTO[]>) {
  const answers: Subject<CommentTO>[] = [];
  const [toast, withdraw, question] = [vi.fn(), vi.fn(), vi.fn()];
  const list = () => of([...stored]);
  const post = () => (answers.push(new Subject()), answers.at(-1)!);
  TestBed.configureTestingModule({
    providers: [
      provideTranslateService(),
      { provide: Api, useValue: { get: () => first ?? list(), getList: list, post } },
      { provide: Account, useValue: { loggedUser: () => ({ id: 1 }) } },
      { provide: Busy, useValue: {} },
      { provide: GeneralStore, useClass: MemoryStore },
      {
        provide: Messages,
        useValue: { presentToast: toast, presentQuestion: question, translate: String, withdraw },
      },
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
  return { fixture, comments: fixture.componentInstance, answers, shown, toast, withdraw, question };
}

it('replaces and removes each comment on its way by itself, whatever the order of the answers', async () => {
  const { comments, answers, shown } = await thread([{ id: 1, comment: 'old' }]);
  void comments.doComment('first <i>');
  void comments.doComment('second');
  comments.write('third');
  expect(await shown()).toEqual(['second', 'first <i>', 'old']);
  expect(comments.total()).toBe(3);

  answers[0].error(new Error('refused'));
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
    return await shown();
  };
  expect(await others(0, 0, { id: 2, comment: 'two' }, { id: 1, comment: 'one', user: bruno })).toEqual([
    'two',
    'one',
  ]);
  void comments.doComment('mine');
  const mine: CommentTO = { id: 3, comment: 'mine', user: { id: 1 } };
  answers[0].next(mine);
  await settle();
  // The server lists it late.
  expect(await shown()).toEqual(['mine', 'two', 'one']);
  expect(await others(0, 1, { id: 4, comment: 'four', user: bruno }, mine)).toEqual(['four', 'mine', 'one']);
  expect(await others(1, 1)).toEqual(['four', 'one']);
});

it('counts what was written here until the record that comes knows of it', async () => {
  const { fixture, comments, answers } = await thread([{ id: 1, comment: 'old' }]);
  fixture.componentRef.setInput('source', { ...comments.source(), paged: true });
  await fixture.whenStable();
  void comments.doComment('one');
  answers[0].next({ id: 2, comment: 'one' });
  await settle();
  const asked = performance.now();
  void comments.doComment('two');
  expect(comments.total()).toBe(3);
  fixture.componentRef.setInput('countedAt', asked + 0.001);
  fixture.componentRef.setInput('count', 6);
  expect(comments.total()).toBe(7);
});

it('keeps a comment that is refused after its screen was left', async () => {
  const { fixture, comments, answers, toast } = await thread([]);
  void comments.doComment('late');
  fixture.destroy();
  answers[0].error(new Error('refused'));
  await settle();
  const again = TestBed.createComponent(CommentThread);
  again.componentRef.setInput('source', { list: () => ['/list'], create: '/create', remove: () => '/1' });
  again.componentRef.setInput('id', 7);
  expect(again.componentInstance.draft()).toBe('late');
  expect(toast).toHaveBeenCalledOnce();
});

it('sends a comment without an answer again only if it has not arrived', async () => {
  const ana = { id: 1 };
  const stored: CommentTO[] = [{ id: 1, comment: 'Oi, <i class="directory-mention 2">Rui</i>', user: ana }];
  const { comments, answers, shown, withdraw } = await thread(stored);
  for (const hasArrived of [false, true]) {
    void comments.doComment('Oi, @rui');
    if (hasArrived) stored.unshift({ ...stored[0], id: 2 });
    await settle();
    answers.at(-1)?.error(new HttpErrorResponse({ status: 504 }));
    await vi.waitFor(() => expect(comments.draft()).toBe(hasArrived ? '' : 'Oi, @rui'));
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
  // Two of them have arrived, one of these with an answer.
  stored.push({ id: 2, comment: 'ok', user: ana }, { id: 1, comment: 'ok', user: ana });
  answers[0].next(stored[1]);
  for (const answer of answers.slice(1)) answer.error(new HttpErrorResponse({ status: 0 }));
  await settle();
  expect(await shown()).toEqual(['ok', 'ok']);
  expect(comments.draft()).toBe('ok');
  void comments.doComment('ok');
  await settle();
  expect(answers).toHaveLength(4);
});

it.each([
  ['repeated', true, 2],
  ['left', false, 1],
])(
  'whether the same words are a comment from before the list had come, its writer says: it is %s',
  async (_, isRepeated, sent) => {
    const stored = [{ id: 1, comment: 'Parabéns!', user: { id: 1 } }];
    const { comments, answers, question } = await thread(stored, NEVER);
    void comments.doComment('Parabéns!');
    answers[0].error(new HttpErrorResponse({ status: 504 }));
    await settle();
    expect(comments.draft()).toBe('Parabéns!');
    question.mockResolvedValue(isRepeated);
    void comments.doComment(comments.draft());
    await settle();
    expect(answers).toHaveLength(sent);
    expect(comments.draft()).toBe('');
  },
);
