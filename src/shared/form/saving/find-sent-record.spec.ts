import { HttpErrorResponse } from '@angular/common/http';
import { firstValueFrom, type Observable, of, throwError } from 'rxjs';
import { expect, it } from 'vitest';
import { toPlainText } from '../../text/safe-html';
import { findSentRecord } from './find-sent-record';

const at = Date.parse('2026-05-04T12:00:00Z');

const sent = {
  title: 'Festa',
  text: 'Às 19h,\nno pátio & (@ana.souza) traz <bolo> &lt; <b>pão</b>',
  start: '2026-06-01T19:00:00-03:00',
  people: [{ id: 4, name: 'Bia' }],
  files: [{ id: 8, name: 'festa.jpg', mimeType: 'image/jpeg', url: 'https://files/8?signed=1' }],
  sendPush: true,
};
/** The record as the server returns it. */
const stored = {
  id: 3,
  createdBy: { id: 1 },
  ...sent,
  text: '<p>Às 19h,<br>no pátio &amp; (<a class="directory-mention 1">@Ana</a>) traz &lt;bolo&gt; &amp;lt; &lt;b&gt;pão&lt;/b&gt;</p>',
  start: '2026-06-01T22:00:00.000Z',
  people: [{ id: 4, name: 'Beatriz' }],
  files: [{ id: 8, url: 'https://files/8?signed=2' }],
  sendPush: false,
};

const find = (rows: readonly object[], load?: (id: number) => Observable<object | null>) =>
  firstValueFrom(findSentRecord(rows, { value: sent, at, before: ['2'] }, { load }, 1));

it.each([
  ['in another format', {}, true],
  ['with missing fields', { text: undefined, people: undefined, createdBy: undefined }, true],
  ['by a colleague', { createdBy: { id: 2 } }, false],
  ['for another person', { people: [{ id: 5, name: 'Bia' }] }, false],
  ['at another hour', { start: '2026-06-01T20:00:00-03:00' }, false],
  ['with another text', { text: 'Às 19h' }, false],
  ['with another file', { files: [{ id: 9 }] }, false],
  ['with its file under another id', { files: [{ id: 9, name: 'festa.jpg' }] }, true],
  ['without its file', { files: [] }, false],
  ['that existed before the sending', { id: 2 }, false],
  ['that was withdrawn', { status: 'CANCELLED' }, false],
])(
  'the form decides whether a record in the list is the one it has sent: a record %s',
  async (_, changes, isFound) => {
    expect(!!(await find([{ ...stored, ...changes }]))).toBe(isFound);
  },
);

it("a form finds the sent record in the server's list, even if the record's text mentions a colleague", async () => {
  const read = ({ text = '' }) => ({ text: toPlainText(text) });
  const arrival = findSentRecord([stored], { value: sent, at, before: [] }, { read }, 1);
  expect(await firstValueFrom(arrival)).toBeDefined();
});

it('findSentRecord ignores listed records with a different title', async () => {
  const asked: number[] = [];
  const load = (id: number) => {
    asked.push(id);
    return id === 3 ? of(stored) : throwError(() => new HttpErrorResponse({ status: 404 }));
  };
  const rows = [{ id: 5, title: 'Missa' }, { id: 4 }, { id: 3, title: 'Festa' }];
  expect(await find(rows, load)).toEqual({ record: stored, isCertain: true });
  expect(asked).toEqual([4, 3]);
  const broken = () => throwError(() => new HttpErrorResponse({ status: 500 }));
  expect(await find(rows, broken)).toMatchObject({ isCertain: false });
  const lost = () => throwError(() => new HttpErrorResponse({ status: 0 }));
  await expect(find(rows, lost)).rejects.toThrow();
});
