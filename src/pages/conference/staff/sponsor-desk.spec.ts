import { TestBed } from '@angular/core/testing';
import { of } from 'rxjs';
import { expect, it, vi } from 'vitest';
import { DatabaseStore } from '../../../platform/device-stores';
import { AppEvents } from '../../../services/app-events';
import { Api } from '../../../services/server/api';
import type { MeetingSponsorTO } from '../records';
import { SponsorDesk } from './sponsor-desk';

it('the chosen sponsor and hour stay the same when their lists refresh', async () => {
  const sponsors = '/meeting/host/appointment/sponsor/list';
  const hours = '/meeting/sponsor/listSlots/2';
  const sponsor = (id: number, photoS3: string): MeetingSponsorTO => ({ id, user: { id, photoS3 } });
  const lists: Record<string, object[]> = {
    [sponsors]: [sponsor(1, 'old'), sponsor(2, 'old')],
    '/meeting/sponsor/listSlots/1': [{ id: 10 }, { id: 11 }],
    [hours]: [{ id: 20 }, { id: 21 }],
  };
  const get = vi.fn((address: string) => of(lists[address]));
  TestBed.configureTestingModule({
    providers: [
      { provide: Api, useValue: { get } },
      { provide: DatabaseStore, useValue: {} },
    ],
  });
  const desk = TestBed.inject(SponsorDesk);
  TestBed.tick();
  expect([desk.chosenSponsor.id(), desk.chosenSlot.id()]).toEqual([1, 10]);
  desk.chooseSponsor(sponsor(2, 'old'));
  TestBed.tick();
  expect(desk.chosenSlot.id()).toBe(20);
  desk.chosenSlot.row.set({ id: 21 });

  lists[sponsors] = [sponsor(1, 'new'), sponsor(2, 'new')];
  lists[hours] = [{ id: 20 }];
  get.mockClear();
  TestBed.inject(AppEvents).publish('doRefresh');
  await new Promise((resolve) => setTimeout(resolve));
  TestBed.tick();
  expect([desk.chosenSponsor.id(), desk.chosenSlot.id()]).toEqual([2, 21]);
  expect(desk.chosenSponsor.row()?.user?.photoS3).toBe('new');
  expect(get.mock.calls).toEqual([[sponsors], [hours]]);

  desk.chooseFirstSponsor();
  TestBed.tick();
  expect([desk.chosenSponsor.id(), desk.chosenSlot.id()]).toEqual([1, 10]);
});
