import { computed, inject, Injectable, type Signal, signal } from '@angular/core';
import { applyWhen, disabled, type FieldTree, type SchemaFn, type SchemaPath } from '@angular/forms/signals';
import { map, tap } from 'rxjs';
import { toDay, toServerDay } from '../../records/day';
import type { FileTO } from '../../records/records';
import { Account } from '../../services/account';
import { Api, path } from '../../services/api';
import { serverMessageOr } from '../../services/busy';
import type { FormState } from '../form/edition';
import { FormDialog, formDialog } from '../form/form-dialog';
import { INVALID_CPF } from '../form/require-cpf';
import type { ChangeRequestTO } from './records';
import { RequestLists } from './request-lists';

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
  /** Where the user has several such records: the id of the one to change, or nothing for one more. */
  one?: () => number | undefined;
  /** Its fields, empty. */
  value: Value;
  /** What one more of them begins with instead. */
  begins?: Partial<NoInfer<Value>>;
  /** Those that hold calendar days. */
  days?: readonly (keyof NoInfer<Value>)[];
  /** Those of which HR takes the digits alone, and how people write them. */
  digits?: { [Field in keyof NoInfer<Value>]?: (digits: string) => string };
  /** What HR calls the receipts. */
  receipts?: string;
  rules: SchemaFn<WithReceipts<NoInfer<Value>>>;
  /** Which fields such a record does not have, also where it is only shown. */
  hides?: SchemaFn<WithReceipts<NoInfer<Value>>>;
  /** What HR takes beside the fields, or in their place. */
  adds?: (value: NoInfer<Value>) => object;
  /** What is said when the look for a waiting request fails, the loading of the record, or the sending. */
  failures: Record<'waiting' | 'load' | 'save', string>;
}

/** A field that the form holds in another way than HR. */
interface Translation {
  field: string;
  read: (known?: string | null) => string;
  send: (written: string) => string | null;
}

function mustBeThere(found: ChangeRequestTO | null): void {
  if (!found?.id) throw new Error('HR has no such record');
}

/**
 * Asks HR to change one of the user's records, or shows such a request. While HR has not decided on an earlier one, there
 * is only `waiting` to see.
 */
@Injectable()
export class ChangeRequest {
  private readonly account = inject(Account);
  private readonly api = inject(Api);
  private readonly dialog = inject(FormDialog);
  private readonly lists = inject(RequestLists);

  readonly waiting = signal<ChangeRequestTO | undefined>(undefined);
  /** The request on show, or what HR has of the record. */
  private readonly known = signal<ChangeRequestTO | undefined>(undefined);
  readonly refusal = computed(() => (this.known()?.status === 'REJECTED' ? this.known() : undefined));
  /** It is known what there is to show or to fill in. */
  readonly isReady = signal(false);

  private form?: FormState;
  private opened?: Opened;
  private path = '';
  readonly isShown = computed(() => !!this.opened?.id());
  readonly canWithdraw = computed(
    () => this.isShown() && (this.known()?.status ?? this.opened?.statusString()) === 'REQUESTED',
  );

  /** The form of the record's own fields and its receipts. Call it where the screen is set up. */
  edit<Value extends object>(opened: Opened, record: RecordOfUser<Value>): FieldTree<WithReceipts<Value>> {
    const { one, days = [], digits = {}, receipts = 'files', rules, hides, adds, failures } = record;
    const empty: WithReceipts<Value> = { ...record.value, files: [] };
    const begun: WithReceipts<Value> = { ...empty, ...record.begins };
    this.opened = opened;
    this.path = record.path;

    const translations: readonly Translation[] = [
      ...days.map((field) => ({ field: String(field), read: toDay, send: toServerDay })),
      ...Object.entries<((digits: string) => string) | undefined>(digits).map(([field, write]) => ({
        field,
        read: (text?: string | null) => write?.(text ?? '') ?? '',
        send: (text: string) => text.replace(/\D/g, ''),
      })),
    ];
    /** The fields of the form that HR tells. */
    const told = (known: Partial<ChangeRequestTO>) => {
      const values: Record<string, unknown> = { ...known };
      values.files = values[receipts];
      for (const { field, read } of translations)
        if (values[field] !== undefined) values[field] = read(values[field] as string | null);
      const fields = Object.entries(values).filter(([field, value]) => field in empty && value !== undefined);
      return Object.fromEntries(fields) as Partial<typeof empty>;
    };
    const read = (known: ChangeRequestTO): WithReceipts<Value> => {
      const values = { ...empty, ...told(known) };
      // A new request needs receipts of its own.
      return { ...values, files: (opened.id() && values.files) || [] };
    };
    const findWaiting = () => {
      const id = one?.();
      return this.api
        .get<ChangeRequestTO | null>(`${record.path}/waiting` + (id ? path`/${id}` : ''))
        .pipe(map((found) => (found?.id ? found : undefined)));
    };

    const form = this.dialog.edit({
      value: begun,
      rules: (fields) => {
        disabled(fields as SchemaPath<unknown>, () => !!opened.id());
        hides?.(fields);
        applyWhen(fields as SchemaPath<WithReceipts<Value>>, () => !opened.id(), rules);
      },
      begin: async () => {
        const [shown, id] = [opened.id(), one?.()];
        const address = record.path + (shown ? path`/request/${shown}` : id ? path`/${id}` : '');
        const load = () =>
          this.api.get<ChangeRequestTO | null>(address).pipe(tap(shown || id ? mustBeThere : undefined));
        const isNew = !shown && !!one && !id;
        if (!shown && !isNew) this.waiting.set(await this.dialog.insist(findWaiting, failures.waiting));
        // Without it the form could blank what HR has.
        const known = isNew || this.waiting() ? undefined : await this.dialog.insist(load, failures.load);
        if (known?.id) this.known.set(known);
        this.isReady.set(true);
        if (this.waiting()) return null;
        return known?.id ? read(known) : undefined;
      },
      // Requests and dependents are numbered apart.
      belongsTo: () => (opened.id() ? `request ${opened.id()}` : one?.()),
      send: ({ files, ...value }) => {
        const values = { ...value } as Record<string, string>;
        const sent = translations.map(({ field, send }) => [field, send(values[field])] as const);
        const body = {
          userId: this.account.loggedUser()?.id,
          ...value,
          ...Object.fromEntries<unknown>(sent),
          ...adds?.(value as unknown as Value),
          [receipts]: files,
        };
        return this.api.send('POST', `${record.path}/`, body);
      },
      record: {
        load: (id) => this.api.get<ChangeRequestTO>(record.path + path`/request/${id}`),
        // Its id is the request's own, whatever record it is to change.
        read: (request) => told({ ...request, id: undefined }),
      },
      arrived: () => this.lists.ofKind('USER_PROFILE', () => true),
      withdraw: (request) => this.lists.withdraw(record.path, request),
      failure: serverMessageOr(failures.save),
    });
    this.form = form;
    return form;
  }

  /** Whether the form can be sent. A wrong CPF is named: to its writer, nothing is missing. */
  check(): boolean {
    const errors = this.form?.().errorSummary() ?? [];
    const isCpf = errors.length > 0 && errors.every(({ kind }) => kind === 'cpf');
    return this.dialog.check(isCpf ? INVALID_CPF : 'Favor preencher os campos obrigatórios');
  }

  /** The calls that take back the request on show, and tell how it stands. */
  withdrawal() {
    const id = this.opened?.id() ?? 0;
    return {
      send: this.api.send('POST', `${this.path}/delete`, { id, status: this.opened?.statusString() }),
      look: this.api.get<ChangeRequestTO | null>(this.path + path`/request/${id}`),
    };
  }
}

/** For the providers of a screen that asks HR for a change. */
export const changeRequest = [formDialog, ChangeRequest];
