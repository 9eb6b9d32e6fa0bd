import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, it } from 'vitest';
import { DatabaseStore, PreferencesStore } from '../platform/device-stores';
import { MemoryStore } from '../testing/memory-store';
import { CacheOwner } from './cache-owner';

let native: MemoryStore;
let general: MemoryStore;
let owner: CacheOwner;

beforeEach(async () => {
  localStorage.clear();
  native = new MemoryStore();
  general = new MemoryStore();
  TestBed.configureTestingModule({
    providers: [
      { provide: PreferencesStore, useValue: native },
      { provide: DatabaseStore, useValue: general },
    ],
  });
  owner = TestBed.inject(CacheOwner);
  owner.markStoredDataOwnerAsUncertain();
  await owner.setStoredDataOwner(1);
  await native.set('menuMobile', ['menu of 1']);
  await native.set('configuration', {});
  await general.set('nuvraList', ['feed of 1']);
  await general.set('jwt', 'token');
  await general.set('presenceLog', []);
  owner.markStoredDataOwnerAsUncertain();
});

it('stored data is kept when the same user signs in again', async () => {
  await owner.setStoredDataOwner(1);
  expect(await general.get('nuvraList')).toEqual(['feed of 1']);
  expect(owner.isStoredDataOwnerUncertain).toBe(false);
});

it('stored data is deleted when another user signs in', async () => {
  await owner.setStoredDataOwner(2);
  expect(await general.keys()).toEqual(['jwt', 'presenceLog']);
  expect(await native.keys()).not.toContain('menuMobile');
  expect(await native.keys()).toContain('configuration');
  expect(owner.isStoredDataOwnerUncertain).toBe(false);
});

it('when a user signs out, only unsent texts and files are kept', async () => {
  await native.set('loggedUserMobile', { id: 1 });
  await general.set('chat:7', { posts: [] });
  await general.set('draft chat:7', 'half a sentence');
  await general.set('waitingPicture 1', {});
  await owner.deleteLoadedContent();
  expect(await general.keys()).toEqual(['jwt', 'presenceLog', 'draft chat:7', 'waitingPicture 1']);
  expect(await native.keys()).not.toContain('loggedUserMobile');
});
