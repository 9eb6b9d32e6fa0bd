import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, it } from 'vitest';
import { GeneralStore, NativeStore } from '../platform/store';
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
      { provide: NativeStore, useValue: native },
      { provide: GeneralStore, useValue: general },
    ],
  });
  owner = TestBed.inject(CacheOwner);
  owner.doubt();
  await owner.settle(1);
  await native.set('menuMobile', ['menu of 1']);
  await native.set('configuration', {});
  await general.set('nuvraList', ['feed of 1']);
  await general.set('jwt', 'token');
  await general.set('presenceLog', []);
  owner.doubt();
});

it('keeps the stored data when the same user signs in again', async () => {
  await owner.settle(1);
  expect(await general.get('nuvraList')).toEqual(['feed of 1']);
  expect(owner.inDoubt).toBe(false);
});

it('deletes the former user’s data when another user signs in, but keeps the company’s configuration', async () => {
  await owner.settle(2);
  expect(await general.keys()).toEqual(['jwt', 'presenceLog']);
  expect(await native.keys()).not.toContain('menuMobile');
  expect(await native.keys()).toContain('configuration');
  expect(owner.inDoubt).toBe(false);
});
