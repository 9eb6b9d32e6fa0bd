import { TestBed } from '@angular/core/testing';
import { Subject } from 'rxjs';
import { expect, it, vi } from 'vitest';
import { GeneralStore } from '../../../platform/store';
import { Api } from '../../../services/api';
import { STALE_READS_MS } from '../../../services/app-events';
import { Busy } from '../../../services/busy';
import { Choices } from '../../../services/choices';
import { Messages } from '../../../services/messages';
import type { NuvraTO } from '../records';
import { PostActions } from './post-actions';

function liking() {
  const answers: Subject<string>[] = [];
  const getText = vi.fn<Api['getText']>(() => (answers.push(new Subject()), answers.at(-1)!));
  const presentToast = vi.fn();
  TestBed.configureTestingModule({
    providers: [
      { provide: Api, useValue: { getText } },
      { provide: Busy, useValue: {} },
      { provide: Choices, useValue: {} },
      { provide: GeneralStore, useValue: {} },
      { provide: Messages, useValue: { presentToast, translate: (text: string) => text } },
    ],
  });
  const actions = TestBed.inject(PostActions);
  const shown: { post: NuvraTO } = { post: { id: 7, likeCount: 3 } };
  actions.changes.subscribe((change) => (shown.post = change(shown.post)));
  const tap = () => actions.likeUnlike(shown.post);
  const accept = (i: number) => (answers[i].next(''), answers[i].complete());
  const sent = () => getText.mock.calls.map(([, query]) => query);
  return { actions, shown, tap, accept, answers, sent, presentToast };
}

it('a like is displayed at once, and removed again if the server rejects it', async () => {
  const { shown, tap, answers, presentToast } = liking();
  const tapped = tap();
  expect(shown.post).toMatchObject({ likedNuvra: true, likeCount: 4 });
  answers[0].error(new Error('refused'));
  expect(await tapped).toBe(false);
  expect(shown.post).toMatchObject({ likedNuvra: false, likeCount: 3 });
  expect(presentToast).toHaveBeenCalled();
});

it('several quick taps on "like" send one request at a time and skip the states in between', async () => {
  const { shown, tap, accept, sent } = liking();
  const tapped = tap();
  void tap();
  void tap();
  void tap();
  expect(sent()).toEqual([{ nuvraId: 7, like: true }]);
  accept(0);
  await vi.waitFor(() => expect(sent()).toHaveLength(2));
  accept(1);
  await tapped;
  expect(sent()[1]).toEqual({ nuvraId: 7, like: false });
  expect(shown.post).toMatchObject({ likedNuvra: false, likeCount: 3 });
});

it('a like stays visible when the server returns stale posts without it', async () => {
  const { actions, shown, tap, accept } = liking();
  const withLikes = actions.watchLikes();
  const tapped = tap();
  accept(0);
  await tapped;
  const stale = { id: 7, likeCount: 3 };
  expect(withLikes(stale)).toEqual(shown.post);
  expect(actions.watchLikes()(stale)).toEqual(shown.post);
  vi.spyOn(performance, 'now').mockReturnValue(performance.now() + STALE_READS_MS);
  expect(actions.watchLikes()(stale).likeCount).toBe(3);
});
