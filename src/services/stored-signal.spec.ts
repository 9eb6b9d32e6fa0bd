import { effect } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { expect, it } from 'vitest';
import { PreferencesStore } from '../platform/device-stores';
import { MemoryStore } from '../testing/memory-store';
import { Account } from './account';

it("a stored value that equals the displayed value doesn't make Angular update the page", async () => {
  TestBed.configureTestingModule({ providers: [{ provide: PreferencesStore, useClass: MemoryStore }] });
  const account = TestBed.inject(Account);
  account.storeLoggedUserMobile({ id: 1, name: 'Ana' });
  const seen: unknown[] = [];
  TestBed.runInInjectionContext(() => effect(() => void seen.push(account.loggedUser()?.name)));
  TestBed.tick();
  await account.getCachedLoggedUserMobile();
  TestBed.tick();
  expect(seen).toEqual(['Ana']);
});
