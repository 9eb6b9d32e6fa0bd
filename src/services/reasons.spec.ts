import { TestBed } from '@angular/core/testing';
import { of } from 'rxjs';
import { expect, it, vi } from 'vitest';
import { DatabaseStore } from '../platform/device-stores';
import { MemoryStore } from '../testing/memory-store';
import { Busy } from './overlays/busy';
import { Messages } from './overlays/messages';
import { Reasons } from './reasons';

it('if sending the reason for a refusal fails, the typed text is restored when the user tries again', async () => {
  const offered: (string | undefined)[] = [];
  const presentPrompt = ({ value }: { value?: string }) => {
    offered.push(value);
    return Promise.resolve(value ?? 'Falta o anexo');
  };
  const run = vi.fn().mockResolvedValueOnce({ ok: false }).mockResolvedValue({ ok: true });
  TestBed.configureTestingModule({
    providers: [
      { provide: Busy, useValue: { run } },
      { provide: DatabaseStore, useClass: MemoryStore },
      { provide: Messages, useValue: { presentPrompt } },
    ],
  });
  const reasons = TestBed.inject(Reasons);
  const send = vi.fn(() => of(''));
  for (const place of ['refusal 1', 'refusal 2', 'refusal 1', 'refusal 1'])
    await reasons.askForReasonAndSend({ draftKey: place, header: '', confirmText: '', send, failure: '' });
  expect(offered).toEqual([undefined, undefined, 'Falta o anexo', undefined]);
});
