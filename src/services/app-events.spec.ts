import { TestBed } from '@angular/core/testing';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { AppEvents } from './app-events';

beforeEach(() => vi.useFakeTimers());
afterEach(() => vi.useRealTimers());

function setUp() {
  const events = TestBed.inject(AppEvents);
  const refresh = vi.fn();
  events.refreshNeeded.subscribe(refresh);
  return { events, refresh };
}

it('several changes in a row cause only two refreshes: one at once, and one after three seconds', () => {
  const { events, refresh } = setUp();
  for (let i = 0; i < 3; i++) events.publish('dataChanged');
  vi.advanceTimersByTime(1_000);
  expect(refresh).toHaveBeenCalledTimes(1);
  vi.advanceTimersByTime(10_000);
  expect(refresh).toHaveBeenCalledTimes(2);
});

it('a refresh waits while a change is being sent, but at most ten seconds', () => {
  const { events, refresh } = setUp();
  const release = events.pauseRefreshes();
  events.publish('doRefresh');
  vi.advanceTimersByTime(5_000);
  expect(refresh).not.toHaveBeenCalled();
  release();
  expect(refresh).toHaveBeenCalledTimes(1);

  events.pauseRefreshes();
  events.publish('doRefresh');
  vi.advanceTimersByTime(15_000);
  expect(refresh).toHaveBeenCalledTimes(2);
});
