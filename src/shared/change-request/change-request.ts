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

/** The parameters with which the page was opened. */
interface Opened {
  /** The id of the request to display. Undefined and 0 mean a new request. */
  id: Signal<number | undefined>;
  statusString: Signal<string | undefined>;
}

type WithReceipts<Value> = Value & { files: readonly FileTO[] };

interface RecordOfUser<Value extends object> {
  /** The path of the record's server calls, such as "/erp/users/rg". */
  path: string;
  /**
   * Only for records of which the user can have several, such as dependents. Returns the id of the record to change, or
   * undefined to add a record.
   */
  one?: () => number | undefined;
  /** The record's fields with empty values. */
  value: Value;
  /** Default values for an additional record. Its other fields are empty at first. */
  begins?: Partial<NoInfer<Value>>;
  /** The fields that contain calendar days. */
  days?: readonly (keyof NoInfer<Value>)[];
  /** The fields that the server stores as digits only, each with a function that formats the digits for the user. */
  digits?: { [Field in keyof NoInfer<Value>]?: (digits: string) => string };
  /** The name of the server's field that contains the receipts. The default is "files". */
  receipts?: string;
  rules: SchemaFn<WithReceipts<NoInfer<Value>>>;
  /** Rules that hide fields. Unlike `rules`, they also apply while an earlier request is displayed. */
  hides?: SchemaFn<WithReceipts<NoInfer<Value>>>;
  /** Returns further values to send. They replace fields with the same name. */
  adds?: (value: NoInfer<Value>) => object;
  /**
   * The error messages: `waiting` if the search for an undecided request fails, `load` if the record can't be loaded,
   * and `save` if the new request can't be sent.
   */
  failures: Record<'waiting' | 'load' | 'save', string>;
}

/** A field that has different formats in the form and on the server. */
interface Translation {
  field: string;
  read: (known?: string | null) => string;
  send: (written: string) => string | null;
}

function mustBeThere(found: ChangeRequestTO | null): void {
  if (!found?.id) throw new Error('HR has no such record');
}

/**
 * Asks HR to change one of the user's records, or displays an earlier request. The page is in one of these states:
 * - Loading: `isReady` is false. If a server call fails, the user can repeat it.
 * - Earlier request: `isShown` is true, and the fields are disabled. The user can withdraw the request until HR has
 *   processed it.
 * - Undecided request: `waiting` contains a request on which HR has not decided. Until then, no other one can be sent
 *   for the same record.
 * - New request: the form begins with the record's current values, or empty to add a record.
 */
@Injectable()
export class ChangeRequest {
  private readonly account = inject(Account);
  private readonly api = inject(Api);
  private readonly dialog = inject(FormDialog);
  private readonly lists = inject(RequestLists);

  readonly waiting = signal<ChangeRequestTO | undefined>(undefined);
  /** The displayed request, or the record with its current values. */
  private readonly known = signal<ChangeRequestTO | undefined>(undefined);
  readonly refusal = computed(() => (this.known()?.status === 'REJECTED' ? this.known() : undefined));
  /** True once everything that the page displays is loaded. */
  readonly isReady = signal(false);

  private form?: FormState;
  private opened?: Opened;
  private path = '';
  readonly isShown = computed(() => !!this.opened?.id());
  readonly canWithdraw = computed(
    () => this.isShown() && (this.known()?.status ?? this.opened?.statusString()) === 'REQUESTED',
  );

  /**
   * Creates the form with the record's fields and its receipts. Call it in a field initializer or the constructor of
   * the page, because it injects services.
   */
  edit<Value extends object>(
    pageParams: Opened,
    record: RecordOfUser<Value>,
  ): FieldTree<WithReceipts<Value>> {
    const {
      one: getRecordId,
      days: dayFields = [],
      digits: digitFormats = {},
      receipts: receiptsField = 'files',
    } = record;
    const { rules, hides: hideFields, adds: getExtraValues, failures: errorTexts } = record;
    const emptyValue: WithReceipts<Value> = { ...record.value, files: [] };
    const initialValue: WithReceipts<Value> = { ...emptyValue, ...record.begins };
    this.opened = pageParams;
    this.path = record.path;

    const converters: readonly Translation[] = [
      ...dayFields.map((field): Translation => ({ field: String(field), read: toDay, send: toServerDay })),
      ...Object.entries<((digits: string) => string) | undefined>(digitFormats).map(
        ([field, formatDigits]): Translation => ({
          field,
          read: (text?: string | null) => formatDigits?.(text ?? '') ?? '',
          send: (text: string) => text.replace(/\D/g, ''),
        }),
      ),
    ];
    /** Converts the server's values to those of the form. Leaves out fields that the form doesn't have. */
    const toFormFields = (loaded: Partial<ChangeRequestTO>) => {
      const values: Record<string, unknown> = { ...loaded };
      values.files = values[receiptsField];
      for (const { field, read: toFormValue } of converters)
        if (values[field] !== undefined) values[field] = toFormValue(values[field] as string | null);
      const fields = Object.entries(values).filter(
        ([field, value]) => field in emptyValue && value !== undefined,
      );
      return Object.fromEntries(fields) as Partial<typeof emptyValue>;
    };
    const toForm = (loaded: ChangeRequestTO): WithReceipts<Value> => {
      const values = { ...emptyValue, ...toFormFields(loaded) };
      // A new request begins without receipts, even if the record has some.
      return { ...values, files: (pageParams.id() && values.files) || [] };
    };
    const findUndecidedRequest = () => {
      const id = getRecordId?.();
      return this.api
        .get<ChangeRequestTO | null>(`${record.path}/waiting` + (id ? path`/${id}` : ''))
        .pipe(map((found) => (found?.id ? found : undefined)));
    };

    const form = this.dialog.edit({
      value: initialValue,
      rules: (fields) => {
        disabled(fields as SchemaPath<unknown>, () => !!pageParams.id());
        hideFields?.(fields);
        applyWhen(fields as SchemaPath<WithReceipts<Value>>, () => !pageParams.id(), rules);
      },
      begin: async () => {
        const [requestId, recordId] = [pageParams.id(), getRecordId?.()];
        const recordPath =
          record.path + (requestId ? path`/request/${requestId}` : recordId ? path`/${recordId}` : '');
        const load = () =>
          this.api
            .get<ChangeRequestTO | null>(recordPath)
            .pipe(tap(requestId || recordId ? mustBeThere : undefined));
        const isNew = !requestId && !!getRecordId && !recordId;
        if (!requestId && !isNew)
          this.waiting.set(await this.dialog.insist(findUndecidedRequest, errorTexts.waiting));
        // An empty form could overwrite the record with empty values, so the form opens only after the record is
        // loaded.
        const loaded = isNew || this.waiting() ? undefined : await this.dialog.insist(load, errorTexts.load);
        if (loaded?.id) this.known.set(loaded);
        this.isReady.set(true);
        if (this.waiting()) return null;
        return loaded?.id ? toForm(loaded) : undefined;
      },
      // A request and a dependent can have the same id. The prefix keeps their drafts apart.
      belongsTo: () => (pageParams.id() ? `request ${pageParams.id()}` : getRecordId?.()),
      send: ({ files, ...value }) => {
        const values = { ...value } as Record<string, string>;
        const convertedValues = converters.map(
          ({ field, send: toServerValue }) => [field, toServerValue(values[field])] as const,
        );
        const body = {
          userId: this.account.loggedUser()?.id,
          ...value,
          ...Object.fromEntries<unknown>(convertedValues),
          ...getExtraValues?.(value as unknown as Value),
          [receiptsField]: files,
        };
        return this.api.send('POST', `${record.path}/`, body);
      },
      record: {
        load: (id) => this.api.get<ChangeRequestTO>(record.path + path`/request/${id}`),
        // The request's own id is not the id of the record that it changes.
        read: (request) => toFormFields({ ...request, id: undefined }),
      },
      arrived: () => this.lists.ofKind('USER_PROFILE', () => true),
      withdraw: (request) => this.lists.withdraw(record.path, request),
      failure: serverMessageOr(errorTexts.save),
    });
    this.form = form;
    return form;
  }

  /**
   * Returns whether the form can be sent, and shows an error if not. An invalid CPF has its own error, because no field
   * is empty then.
   */
  check(): boolean {
    const errors = this.form?.().errorSummary() ?? [];
    const isCpf = errors.length > 0 && errors.every(({ kind }) => kind === 'cpf');
    return this.dialog.check(isCpf ? INVALID_CPF : 'Favor preencher os campos obrigatórios');
  }

  /** The server calls that withdraw the displayed request and load its current status. */
  withdrawal() {
    const id = this.opened?.id() ?? 0;
    return {
      send: this.api.send('POST', `${this.path}/delete`, { id, status: this.opened?.statusString() }),
      look: this.api.get<ChangeRequestTO | null>(this.path + path`/request/${id}`),
    };
  }
}

/** The providers of a page with a change request form. */
export const changeRequest = [formDialog, ChangeRequest];
