import { TestBed } from '@angular/core/testing';
import { Subject } from 'rxjs';
import { expect, it, vi } from 'vitest';
import { DatabaseStore } from '../../../platform/device-stores';
import { STALE_DATA_PERIOD_AFTER_CHANGE_MS } from '../../../services/app-events';
import { Busy } from '../../../services/overlays/busy';
import { Choices } from '../../../services/overlays/choices';
import { Messages } from '../../../services/overlays/messages';
import { Api } from '../../../services/server/api';
import type { NuvraTO } from '../records';
import { PostActions } from './post-actions';

function setUpLikes() {
  const responses: Subject<string>[] = [];
  const getText = vi.fn<Api['getText']>(() => (responses.push(new Subject()), responses.at(-1)!));
  const presentToast = vi.fn();
  TestBed.configureTestingModule({
    providers: [
      { provide: Api, useValue: { getText } },
      { provide: Busy, useValue: {} },
      { provide: Choices, useValue: {} },
      { provide: DatabaseStore, useValue: {} },
      { provide: Messages, useValue: { presentToast, translate: (text: string) => text } },
    ],
  });
  const actions = TestBed.inject(PostActions);
  const displayed: { post: NuvraTO } = { post: { id: 7, likeCount: 3 } };
  actions.postLikeChanged.subscribe((change) => (displayed.post = change(displayed.post)));
  const tap = () => actions.likeUnlike(displayed.post);
  const accept = (i: number) => (responses[i].next(''), responses[i].complete());
  const sent = () => getText.mock.calls.map(([, query]) => query);
  return { actions, displayed, tap, accept, responses, sent, presentToast };
}

it('a like disappears again if the server rejects the request', async () => {
  const { displayed, tap, responses, presentToast } = setUpLikes();
  const tapped = tap();
  expect(displayed.post).toMatchObject({ likedNuvra: true, likeCount: 4 });
  responses[0].error(new Error('refused'));
  expect(await tapped).toBe(false);
  expect(displayed.post).toMatchObject({ likedNuvra: false, likeCount: 3 });
  expect(presentToast).toHaveBeenCalled();
});

it('tapping "like" four times quickly sends no unnecessary requests', async () => {
  const { displayed, tap, accept, sent } = setUpLikes();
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
  expect(displayed.post).toMatchObject({ likedNuvra: false, likeCount: 3 });
});

it('a new like stays visible when the server returns stale data', async () => {
  const { actions, displayed, tap, accept } = setUpLikes();
  const withLikes = actions.createStaleLikeCorrector();
  const tapped = tap();
  accept(0);
  await tapped;
  const stale = { id: 7, likeCount: 3 };
  expect(withLikes(stale)).toEqual(displayed.post);
  expect(actions.createStaleLikeCorrector()(stale)).toEqual(displayed.post);
  vi.spyOn(performance, 'now').mockReturnValue(performance.now() + STALE_DATA_PERIOD_AFTER_CHANGE_MS);
  expect(actions.createStaleLikeCorrector()(stale).likeCount).toBe(3);
});
