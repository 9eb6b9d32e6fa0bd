import { Component, inject } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { Observable, Subject } from 'rxjs';
import { expect, it } from 'vitest';
import { Navigation } from '../../app/navigation';
import { Busy } from '../../services/busy';
import { Messages } from '../../services/messages';
import { FormDialog } from './form-dialog';

@Component({ template: '', providers: [FormDialog] })
class Form {
  readonly dialog = inject(FormDialog);
}

const run = (request: Promise<unknown>) =>
  request.then(
    (value) => ({ ok: true, value }),
    (error: unknown) => ({ ok: false, error }),
  );

it('a form that is saved again while the server takes its time goes out once, and again after a refusal', async () => {
  const closed: unknown[] = [];
  TestBed.configureTestingModule({
    providers: [
      { provide: Busy, useValue: { run } },
      { provide: Messages, useValue: {} },
      { provide: Navigation, useValue: { close: (result: unknown) => closed.push(result) } },
    ],
  });
  const { dialog } = TestBed.createComponent(Form).componentInstance;
  const calls: Subject<string>[] = [];
  const save = () =>
    dialog.send(
      new Observable<string>((answer) => {
        const call = new Subject<string>();
        calls.push(call);
        return call.subscribe(answer);
      }),
    );

  const refused = [save(), save()];
  expect(calls).toHaveLength(1);
  calls[0].error(new Error());
  expect(await Promise.all(refused)).toEqual([false, false]);

  const taken = [save(), save()];
  expect(calls).toHaveLength(2);
  calls[1].next('');
  expect(await Promise.all(taken)).toEqual([true, false]);
  expect(closed).toEqual([true]);
});
