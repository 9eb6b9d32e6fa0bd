import { TestBed } from '@angular/core/testing';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { Navigation } from './navigation';
import { TargetRouter } from './target-router';

const navigation = {
  push: vi.fn(() => true),
  pushAboveTabs: vi.fn(() => true),
  setRoot: vi.fn(() => true),
  closeAllDialogs: vi.fn(() => true),
  closeSideMenuAndPopovers: vi.fn(),
};

beforeEach(() => {
  vi.clearAllMocks();
  TestBed.configureTestingModule({ providers: [{ provide: Navigation, useValue: navigation }] });
});

describe('TargetRouter', () => {
  it.each([
    [{ entityType: 'news', entityId: '12' }, 'NewsDetail', { id: 12 }],
    [{ entityType: 'message', entityId: '7' }, 'MessageDetailPage', { idChat: 7 }],
    [{ entityType: 'photobookPicture', entityId: 4, parentId: 9 }, 'PhotoBookDetail', { id: 9 }],
    [{ entityType: 'blogPost', entityId: 4, parentId: 9 }, 'BlogPostDetail', { id: 4, blogId: 9 }],
    [{ entityType: 'paycheck', entityId: 1 }, 'Paycheck', {}],
  ])('a push notification with the data %o opens the page %s', async (data, page, params) => {
    await TestBed.inject(TargetRouter).navByPush(data);
    expect(navigation.pushAboveTabs).toHaveBeenCalledExactlyOnceWith(page, params);
  });

  it('a search result without a blog id opens its blog post', async () => {
    await TestBed.inject(TargetRouter).openSearchResult({ resourceType: 'blogpost', id: 4, title: '' });
    expect(navigation.push).toHaveBeenCalledExactlyOnceWith('BlogPostDetail', { id: 4 });
  });

  it.each<[string, (router: TargetRouter) => Promise<boolean>]>([
    ['a push notification', (router) => router.navByPush({ entityType: 'gradeHorario', entityId: 1 })],
    ['a link in a post', (router) => router.openLink({ internal: true, url: '/ponto' })],
  ])('%s opens the first page of a menu entry as the root page', async (_, open) => {
    await open(TestBed.inject(TargetRouter));
    expect(navigation.setRoot).toHaveBeenCalledExactlyOnceWith('TimeCard', {});
  });

  it('a push notification opens no page while a dialog has unsaved input', async () => {
    navigation.closeAllDialogs.mockReturnValueOnce(false);
    expect(await TestBed.inject(TargetRouter).navByPush({ entityType: 'gradeHorario', entityId: 1 })).toBe(
      false,
    );
    expect(navigation.setRoot).not.toHaveBeenCalled();
  });

  it.each([{ entityType: 'unknown', entityId: 1 }, { entityType: 'news', entityId: '1/../2' }, {}])(
    'the invalid push notification %o opens nothing',
    async (data) => {
      expect(await TestBed.inject(TargetRouter).navByPush(data)).toBe(false);
      expect(navigation.pushAboveTabs).not.toHaveBeenCalled();
    },
  );
});
