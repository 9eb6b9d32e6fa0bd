import { expect, it, vi } from 'vitest';
import { locks } from './locks';

it('a page that the browser restores requests the locks of its unfinished work again', async () => {
  void locks.request('unfinished', () => new Promise(() => undefined));
  await locks.request('finished', () => Promise.resolve());
  const request = vi.spyOn(navigator.locks, 'request');
  dispatchEvent(Object.assign(new Event('pageshow'), { persisted: true }));
  await expect.poll(() => request.mock.calls.map(([name]) => name)).toEqual(['unfinished']);
});
