import { TestBed } from '@angular/core/testing';
import { of, Subject } from 'rxjs';
import { expect, it, vi } from 'vitest';
import { Messages } from '../../services/messages';
import { provideTranslateService } from '@ngx-translate/core';
import { GeneralStore } from '../../platform/store';
import { Api } from '../../services/api';
import { Busy } from '../../services/busy';
import type { CommentTO } from '../records';
import { CommentThread } from './comment-thread';

async function thread(stored: CommentTO[]) {
  const answers: Subject<CommentTO>[] = [];
  const post = () => (answers.push(new Subject()), answers.at(-1)!);
  TestBed.configureTestingModule({
    providers: [
      provideTranslateService(),
      { provide: Api, useValue: { get: () => of(stored), post } },
      { provide: Busy, useValue: {} },
      { provide: GeneralStore, useValue: {} },
      {
        provide: Messages,
        useValue: { presentToast: vi.fn(), translate: (text: string) => text },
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
  return { comments: fixture.componentInstance, answers, shown };
}

it('replaces and removes each comment on its way by itself, whatever the order of the answers', async () => {
  const { comments, answers, shown } = await thread([{ id: 1, comment: 'old' }]);
  comments.doComment('first <i>');
  comments.doComment('second');
  expect(await shown()).toEqual(['second', 'first <i>', 'old']);
  expect(comments.count()).toBe(3);

  answers[0].error(new Error('refused'));
  answers[1].next({ id: 2, comment: 'second, stored' });
  expect(await shown()).toEqual(['second, stored', 'old']);
  expect(comments.count()).toBe(2);
  expect(comments.draft()).toBe('first <i>');
});
