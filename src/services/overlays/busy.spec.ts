import { HttpClient } from '@angular/common/http';
import { TestBed } from '@angular/core/testing';
import { type Observable, of, Subject, switchMap } from 'rxjs';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { Api } from '../server/api';
import { Busy } from './busy';
import { Messages } from './messages';
import { Overlays } from './overlays';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

it.each<[string, (check: Observable<unknown>, api: Api) => Observable<unknown>, number, boolean]>([
  ['ends a request for data, and sends no change after it', (check) => check, 1, false],
  ['does not end a change that the server may be saving', (_, api) => api.put('/task/1'), 1, true],
  ['twice ends a change, so that the user can try again', (_, api) => api.put('/task/1'), 2, false],
])(
  'closing the loading indicator of a silent server %s',
  async (_, createFirstRequest, closings, continues) => {
    const closing = new Subject<void>();
    const indicator = {
      present: () => Promise.resolve(),
      dismiss: () => Promise.resolve(true),
      onDidDismiss: () => new Promise((resolve) => closing.subscribe(resolve)),
    };
    const response = new Subject<unknown>();
    TestBed.configureTestingModule({
      providers: [
        { provide: Overlays, useValue: { getLoadingController: () => ({ create: () => indicator }) } },
        { provide: Messages, useValue: { translate: (text: string) => text } },
        { provide: HttpClient, useValue: { put: () => response } },
      ],
    });
    const [busy, api] = [TestBed.inject(Busy), TestBed.inject(Api)];
    // The change of another page is still running.
    void busy.run(api.put('/task/2'));
    await vi.advanceTimersByTimeAsync(1_000);
    const startTime = performance.now();
    const sendNextChange = vi.fn(() => of('saved'));
    const outcome = busy.run(createFirstRequest(response, api).pipe(switchMap(sendNextChange)));
    for (let i = 0; i < closings; i++) {
      // In the meantime, the user opens a page.
      if (i) await busy.run(of('page'));
      if (i) void busy.reopenLoadingIndicator(startTime);
      await vi.advanceTimersByTimeAsync(31_000);
      closing.next();
    }
    await vi.advanceTimersByTimeAsync(1_000);
    response.next('');
    expect(sendNextChange).toHaveBeenCalledTimes(continues ? 1 : 0);
    expect((await outcome).ok).toBe(continues);
  },
);
