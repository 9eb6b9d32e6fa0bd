import { expect, it, vi } from 'vitest';

it('a page that the browser restores requests the locks of its unfinished work again', async () => {
  // The module listens to the window in which it was loaded. Each test file has a new window.
  vi.resetModules();
  const { locks } = await import('./locks');
  void locks.request('unfinished', () => new Promise(() => undefined));
  await locks.request('finished', () => Promise.resolve());
  const request = vi.spyOn(navigator.locks, 'request');
  dispatchEvent(Object.assign(new Event('pageshow'), { persisted: true }));
  await expect.poll(() => request.mock.calls.map(([name]) => name)).toEqual(['unfinished']);
});
