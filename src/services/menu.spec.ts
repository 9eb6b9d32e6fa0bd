import { provideHttpClient } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { afterEach, expect, it, vi } from 'vitest';
import { PreferencesStore } from '../platform/device-stores';
import { PLATFORM, type PlatformName } from '../platform/platform';
import type { MenuGroupTO, PodTO } from '../records/records';
import { MemoryStore } from '../testing/memory-store';
import { Menu } from './menu';

const pod = (podType: string, fields: Partial<PodTO> = {}): PodTO => ({
  podType,
  podTypeForMobile: podType,
  title: podType,
  mobileNativeRender: true,
  ...fields,
});

function menuOn(platform: PlatformName) {
  TestBed.configureTestingModule({
    providers: [
      provideHttpClient(),
      provideHttpClientTesting(),
      { provide: PreferencesStore, useValue: new MemoryStore() },
      { provide: PLATFORM, useValue: platform },
    ],
  });
  return { menu: TestBed.inject(Menu), server: TestBed.inject(HttpTestingController) };
}

afterEach(() => vi.useRealTimers());

it.each([
  ['core', ['Video']],
  ['android', ['CustomLink', 'Video', 'News']],
] as const)('on the platform "%s", the menu contains these entries: %s', (platform, shown) => {
  vi.useFakeTimers({ now: new Date(2024, 2, 5, 9, 7, 45) });
  const { menu, server } = menuOn(platform);
  menu.getServerLeftMenu().subscribe();
  const groups: MenuGroupTO[] = [
    { title: 'empty', podTOs: [] },
    { title: 'none' } as unknown as MenuGroupTO,
    { title: 'links', podTOs: [pod('CustomLink', { mobileNativeRender: false })] },
    { title: 'news', podTOs: [pod('Video'), pod('News', { mobileNativeRender: undefined })] },
  ];
  const call = server.expectOne(({ url }) => url.endsWith('/userdata/menuMobile'));
  expect(call.request.urlWithParams).toContain('?date=05%2F03%2F2024%2009%3A07%3A00');
  call.flush(groups);
  expect(menu.pods().map(({ podType }) => podType)).toEqual(shown);
});

it('an unread counter in the menu never falls below 0', () => {
  const { menu } = menuOn('core');
  menu.leftMenu.set([
    { title: 'a', podTOs: [pod('news'), pod('video', { unread: 2 })] },
    { title: 'b', podTOs: [pod('video', { unread: 5 })] },
  ]);
  menu.addToUnreadCountOfMenuEntry('news', 1);
  menu.addToUnreadCountOfMenuEntry('unknown', 1);
  for (let i = 0; i < 3; i++) menu.addToUnreadCountOfMenuEntry('video', -1);
  expect(menu.pods().map(({ unread }) => unread)).toEqual([1, 0, 5]);
});
