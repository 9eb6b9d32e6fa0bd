import { inject, Injectable, type Signal, signal } from '@angular/core';
import { disabled, type FieldTree, type SchemaFn, type SchemaPath } from '@angular/forms/signals';
import { map, of, switchMap } from 'rxjs';
import { Account } from '../../services/account';
import { Api, path } from '../../services/api';
import { Busy } from '../../services/busy';
import { dayForServer, dayOf } from '../../records/day';
import { FormDialog, formDialog } from '../form/form-dialog';
import type { FileTO } from '../../records/records';
import type { ChangeRequestTO } from './records';

/** What a form is opened with. */
interface Opened {
  /** The request to show; missing and 0 mean a new one. */
  id: Signal<number | undefined>;
  statusString: Signal<string | undefined>;
}

type WithReceipts<Value> = Value & { files: readonly FileTO[] };

interface RecordOfUser<Value extends object> {
  /** The record's own path, such as "/erp/users/rg". */
  path: string;
  /** Its fields, empty. */
  value: Value;
  /** Those that hold calendar days. */
  days?: readonly (keyof NoInfer<Value>)[];
  rules: SchemaFn<WithReceipts<NoInfer<Value>>>;
  /** What is said when the look for a waiting request fails, the loading of the record, or the sending. */
  failures: Record<'waiting' | 'load' | 'save', string>;
}

/**
 * Asks HR to change one of the user's records, or shows such a request. While HR has not decided on an earlier one, there
 * is only `waiting` to see.
 */
@Injectable()
export class ChangeRequest {
  private readonly account = inject(Account);
  private readonly api = inject(Api);
  private readonly busy = inject(Busy);
  private readonly dialog = inject(FormDialog);

  readonly waiting = signal<ChangeRequestTO | undefined>(undefined);
  readonly refusal = signal<ChangeRequestTO | undefined>(undefined);
  opened?: Opened;
  private path = '';

  /** The form of the record's own fields and its receipts. Call it where the screen is set up. */
  edit<Value extends object>(opened: Opened, record: RecordOfUser<Value>): FieldTree<WithReceipts<Value>> {
    const { days = [], rules, failures } = record;
    const empty: WithReceipts<Value> = { ...record.value, files: [] };
    this.opened = opened;
    this.path = record.path;
    /** Has arrived without an answer, before its last changes. */
    let outdated: ChangeRequestTO | undefined;

    const inDays = (values: object, change: (day: string) => string | null) =>
      Object.fromEntries(days.map((day) => [day, change((values as Value)[day] as string)]));
    const read = (known: ChangeRequestTO): WithReceipts<Value> => {
      const values = Object.entries(known).filter(([field, value]) => field in empty && value !== null);
      // A new request needs receipts of its own.
      const files = (opened.id() && known.files) || [];
      return { ...empty, ...Object.fromEntries(values), ...inDays(known, dayOf), files };
    };

    return this.dialog.edit({
      value: empty,
      rules: (fields) => {
        disabled(fields as SchemaPath<unknown>, () => !!opened.id());
        rules(fields);
      },
      begin: async () => {
        const id = opened.id();
        const waiting = id ? undefined : await this.busy.run(this.findWaiting(), failures.waiting);
        if (waiting?.ok === false) return undefined;
        this.waiting.set(waiting?.value);
        if (waiting?.value) return null;
        const address = record.path + (id ? path`/request/${id}` : '');
        const known = await this.busy.run(this.api.get<ChangeRequestTO | null>(address), failures.load);
        if (!known.ok || !known.value?.id) return undefined;
        if (known.value.status === 'REJECTED') this.refusal.set(known.value);
        return read(known.value);
      },
      belongsTo: opened.id,
      send: (value) => {
        const body = { userId: this.account.loggedUser()?.id, ...value, ...inDays(value, dayForServer) };
        return (outdated ? this.delete(outdated) : of('')).pipe(
          switchMap(() => this.api.send('POST', `${record.path}/`, body)),
        );
      },
      arrived: () =>
        this.findWaiting().pipe(
          map((found) => {
            outdated = found;
            return !!found;
          }),
        ),
      failure: failures.save,
    });
  }

  /** Takes back the request that is shown. */
  withdraw() {
    return this.delete({ id: this.opened?.id(), status: this.opened?.statusString() });
  }

  private delete({ id, status }: Partial<ChangeRequestTO>) {
    return this.api.send('POST', `${this.path}/delete`, { id, status });
  }

  private findWaiting() {
    return this.api
      .get<ChangeRequestTO | null>(`${this.path}/waiting`)
      .pipe(map((found) => (found?.id ? found : undefined)));
  }
}

/** For the providers of a screen that asks HR for a change. */
export const changeRequest = [formDialog, ChangeRequest];
