import { HttpErrorResponse } from '@angular/common/http';
import { Component, inject } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { defer, firstValueFrom, Observable, of, Subject, throwError } from 'rxjs';
import { afterEach, expect, it, vi } from 'vitest';
import { Navigation } from '../../navigation/navigation';
import { DatabaseStore } from '../../platform/device-stores';
import { Account } from '../../services/account';
import { Busy } from '../../services/overlays/busy';
import { Messages } from '../../services/overlays/messages';
import { MemoryStore } from '../../testing/memory-store';
import { FormDialog } from './form-dialog';

afterEach(() => vi.restoreAllMocks());

interface Note {
  text: string;
  place: string;
}

const run = (request: Observable<unknown> | Promise<unknown>, failure?: (error: unknown) => string) =>
  (request instanceof Promise ? request : firstValueFrom(request)).then(
    (value) => ({ ok: true, value }),
    (error: unknown) => ({ ok: false, error, said: failure?.(error) }),
  );

const lost = new HttpErrorResponse({ status: 0 });

/** Creates a form for notes. The server has one note, with the id 7. */
function notes({
  id,
  arrived = () => of([]),
}: {
  id?: number;
  /** Returns the server's list of notes. `count` is the number of notes that the form has sent. */
  arrived?: 'unknown' | ((count: number) => Observable<object[]>);
}) {
  const server = { note: { text: 'a', place: 'here' }, calls: [] as Subject<string>[], sent: [] as object[] };
  const ask = vi.fn(() => Promise.resolve(false));
  const inform = vi.fn(() => Promise.resolve());
  const closed: unknown[] = [];
  const user = { id: 1 };
  const account = { loggedUser: () => user, getCachedLoggedUserMobile: () => Promise.resolve(user) };
  TestBed.configureTestingModule({
    providers: [
      { provide: Account, useValue: account },
      { provide: Busy, useValue: { run, reopenLoadingIndicator: vi.fn() } },
      { provide: DatabaseStore, useClass: MemoryStore },
      {
        provide: Messages,
        useValue: {
          presentQuestion: ask,
          presentSimpleAlert: inform,
          presentToast: vi.fn(),
          translate: String,
          closeOutdatedToast: vi.fn(),
        },
      },
      { provide: Navigation, useValue: { close: (result: unknown) => closed.push(result) } },
    ],
  });

  @Component({ template: '', providers: [FormDialog] })
  class Form {
    readonly dialog = inject(FormDialog);
    readonly form = this.dialog.createForm({
      value: { text: '', place: '' },
      record: {
        id: () => id,
        load: () => of({ id: 7, ...server.note }),
        read: ({ text, place }) => ({ text, place }),
      },
      send: (note, stored) =>
        new Observable<string>((answer) => {
          server.sent.push({ id: stored?.id, ...note });
          const call = new Subject<string>();
          server.calls.push(call);
          return call.subscribe(answer);
        }),
      duplicateCheck: () =>
        typeof arrived === 'string' ? arrived : defer(() => arrived(server.sent.length)),
    });
  }

  const open = async () => {
    const fixture = TestBed.createComponent(Form);
    const { dialog, form } = fixture.componentInstance;
    await vi.waitFor(async () => {
      await fixture.whenStable();
      expect(dialog.isSavingBlocked()).toBe(false);
    });
    const write = async (field: keyof Note, text: string) => {
      form[field]().value.set(text);
      form[field]().markAsDirty();
      await fixture.whenStable();
    };
    /** Saves the form. The server then accepts the note, or fails with the given error. */
    const save = async (error?: unknown) => {
      const before = server.calls.length;
      const saving = dialog.save();
      await new Promise((resolve) => setTimeout(resolve));
      const call = server.calls.at(before);
      if (error) call?.error(error);
      else call?.next('');
      return saving;
    };
    return { dialog, value: () => form().value(), write, save };
  };
  return { server, ask, inform, closed, open };
}

it('pressing the save button twice sends the form only once', async () => {
  const { server, closed, open } = notes({});
  const { dialog } = await open();
  for (const [answer, isSaved] of [
    [(call: Subject<string>) => call.error(new Error()), false],
    [(call: Subject<string>) => call.next(''), true],
  ] as const) {
    const before = server.calls.length;
    const results: boolean[] = [];
    const save = async () => results.push(await dialog.save());
    const pressed = [dialog.runButtonActionOnce(save), dialog.runButtonActionOnce(save)];
    await vi.waitFor(() => expect(server.calls).toHaveLength(before + 1));
    answer(server.calls[before]);
    await Promise.all(pressed);
    expect(results).toEqual([isSaved]);
  }
  expect(closed).toEqual([true]);
});

it('text that the user types right after pressing the save button is saved, too', async () => {
  const list = new Subject<object[]>();
  const { server, open } = notes({ arrived: () => list });
  const { dialog, write } = await open();
  await write('text', 'a');
  const saving = dialog.save();
  await write('text', 'ab');
  list.next([]);
  await vi.waitFor(() => expect(server.sent).toMatchObject([{ text: 'ab' }]));
  server.calls[0].next('');
  expect(await saving).toBe(true);
});

it('if the user edits the form while a slow server saves it, a message says that this change is not saved', async () => {
  const { server, inform, open } = notes({});
  const { dialog, write } = await open();
  await write('text', 'a');
  const saving = dialog.save();
  await vi.waitFor(() => expect(server.calls).toHaveLength(1));
  await write('text', 'ab');
  vi.spyOn(performance, 'now').mockReturnValue(performance.now() + 31_000);
  server.calls[0].next('');
  expect(await saving).toBe(true);
  expect(inform).toHaveBeenCalledOnce();
});

it('a form that the user has cancelled is not sent when the server responds late', async () => {
  const { server, open } = notes({ id: 7 });
  const { dialog, write } = await open();
  await write('text', 'b');
  const saving = dialog.save();
  await dialog.close();
  expect(await saving).toBe(false);
  expect(server.sent).toEqual([]);
});

it("a form asks before it overwrites another user's change to the same field", async () => {
  const { server, ask, open } = notes({ id: 7 });
  const first = await open();
  await first.write('text', 'mine');
  server.note = { text: 'a', place: 'there' };
  const second = await open();
  expect(second.value()).toEqual({ text: 'mine', place: 'there' });

  server.note = { text: 'theirs', place: 'elsewhere' };
  const third = await open();
  expect(await third.save()).toBe(false);
  expect(ask).toHaveBeenCalledOnce();
  expect(server.sent).toEqual([]);
  ask.mockResolvedValue(true);
  expect(await third.save()).toBe(true);
  expect(server.sent).toEqual([{ id: 7, text: 'mine', place: 'elsewhere' }]);
  expect((await open()).value()).toEqual({ text: 'theirs', place: 'elsewhere' });
});

it('after a lost response, saving a form again does not create a second record', async () => {
  const { server, ask, open } = notes({ arrived: (count) => of(count ? [{ id: 7 }] : []) });
  const first = await open();
  await first.write('text', 'new');
  expect(await first.save(lost)).toBe(false);
  server.note = { text: '<p>New</p>', place: '' };
  await first.write('text', 'newer');
  const second = await open();
  expect(await second.save(lost)).toBe(false);
  server.note = { text: 'newer', place: '' };
  await second.write('text', 'newest');
  expect(await second.save()).toBe(true);
  expect(server.sent).toEqual([
    { id: undefined, text: 'new', place: '' },
    { id: 7, text: 'newer', place: '' },
    { id: 7, text: 'newest', place: '' },
  ]);
  expect(ask).not.toHaveBeenCalled();
});

it.each([
  ['no list shows the record', 'unknown' as const, 1],
  [
    'an equal record may be an older one',
    (count: number) => (count ? of([{ id: 7 }]) : throwError(() => lost)),
    1,
  ],
  ['the only equal record is older than the sending', () => of([{ id: 7 }]), 2],
])(
  'after a lost response, the form asks the user before it may create a duplicate: %s',
  async (_, arrived, sendings) => {
    const { server, ask, open } = notes({ arrived });
    server.note = { text: 'new', place: '' };
    const { write, save } = await open();
    await write('text', 'new');
    await save(lost);
    expect(await save()).toBe(sendings > 1);
    expect(server.sent).toHaveLength(sendings);
    expect(ask).toHaveBeenCalledTimes(2 - sendings);
    if (sendings > 1) return;
    ask.mockResolvedValue(true);
    expect(await save()).toBe(true);
    expect(server.sent).toHaveLength(2);
  },
);
