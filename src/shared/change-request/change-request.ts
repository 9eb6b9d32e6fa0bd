import { computed, inject, Injectable, type Signal, signal } from '@angular/core';
import { applyWhen, disabled, type FieldTree, type SchemaFn, type SchemaPath } from '@angular/forms/signals';
import { map, tap } from 'rxjs';
import { toDay, toServerDay } from '../../records/day';
import type { FileTO } from '../../records/records';
import { Account } from '../../services/account';
import { Api, path } from '../../services/api';
import { serverMessageOr } from '../../services/busy';
import { FormDialog, formDialog } from '../form/form-dialog';
import type { FormState } from '../form/form-draft';
import { INVALID_CPF } from '../form/require-cpf';
import type { ChangeRequestTO } from './records';
import { RequestLists } from './request-lists';

/** The parameters with which the page was opened. */
interface PageParams {
  /** The id of the request to display. Undefined and 0 mean a new request. */
  id: Signal<number | undefined>;
  statusString: Signal<string | undefined>;
}

type WithReceipts<Value> = Value & { files: readonly FileTO[] };

interface ChangeableRecord<Value extends object> {
  /** The path of the record's server calls, such as "/erp/users/rg". */
  path: string;
  /**
   * Only for records of which the user can have several, such as dependents. Returns the id of the record to change, or
   * undefined to add a record.
   */
  getRecordId?: () => number | undefined;
  /** The record's fields with empty values. */
  emptyValue: Value;
  /** Default values for an additional record. Its other fields are empty at first. */
  newRecordDefaults?: Partial<NoInfer<Value>>;
  /** The fields that contain calendar days. */
  dayFields?: readonly (keyof NoInfer<Value>)[];
  /** The fields that the server stores as digits only, each with a function that formats the digits for the user. */
  digitFormats?: { [Field in keyof NoInfer<Value>]?: (digits: string) => string };
  /** The name of the server's field that contains the receipts. The default is "files". */
  receiptsField?: string;
  rules: SchemaFn<WithReceipts<NoInfer<Value>>>;
  /** Rules that hide fields. Unlike `rules`, they also apply while an earlier request is displayed. */
  hideFields?: SchemaFn<WithReceipts<NoInfer<Value>>>;
  /** Returns further values to send. They replace fields with the same name. */
  getExtraValues?: (value: NoInfer<Value>) => object;
  /**
   * The error messages: `waiting` if the search for an undecided request fails, `load` if the record can't be loaded,
   * and `save` if the new request can't be sent.
   */
  errorTexts: Record<'waiting' | 'load' | 'save', string>;
}

/** A field that has different formats in the form and on the server. */
interface FieldConverter {
  field: string;
  toFormValue: (known?: string | null) => string;
  toServerValue: (written: string) => string | null;
}

function requireRecord(found: ChangeRequestTO | null): void {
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
  private readonly requestLists = inject(RequestLists);

  readonly undecidedRequest = signal<ChangeRequestTO | undefined>(undefined);
  /** The displayed request, or the record with its current values. */
  private readonly loadedRecord = signal<ChangeRequestTO | undefined>(undefined);
  readonly rejectedRequest = computed(() =>
    this.loadedRecord()?.status === 'REJECTED' ? this.loadedRecord() : undefined,
  );
  /** True once everything that the page displays is loaded. */
  readonly isReady = signal(false);

  private form?: FormState;
  private pageParams?: PageParams;
  private recordPath = '';
  readonly showsEarlierRequest = computed(() => !!this.pageParams?.id());
  readonly canWithdraw = computed(
    () =>
      this.showsEarlierRequest() &&
      (this.loadedRecord()?.status ?? this.pageParams?.statusString()) === 'REQUESTED',
  );

  /**
   * Creates the form with the record's fields and its receipts. Call it in a field initializer or the constructor of
   * the page, because it injects services.
   */
  createForm<Value extends object>(
    pageParams: PageParams,
    record: ChangeableRecord<Value>,
  ): FieldTree<WithReceipts<Value>> {
    const { getRecordId, dayFields = [], digitFormats = {}, receiptsField = 'files' } = record;
    const { rules, hideFields, getExtraValues, errorTexts } = record;
    const emptyValue: WithReceipts<Value> = { ...record.emptyValue, files: [] };
    const initialValue: WithReceipts<Value> = { ...emptyValue, ...record.newRecordDefaults };
    this.pageParams = pageParams;
    this.recordPath = record.path;

    const converters: readonly FieldConverter[] = [
      ...dayFields.map((field): FieldConverter => ({
        field: String(field),
        toFormValue: toDay,
        toServerValue: toServerDay,
      })),
      ...Object.entries<((digits: string) => string) | undefined>(digitFormats).map(
        ([field, formatDigits]): FieldConverter => ({
          field,
          toFormValue: (text?: string | null) => formatDigits?.(text ?? '') ?? '',
          toServerValue: (text: string) => text.replace(/\D/g, ''),
        }),
      ),
    ];
    /** Converts the server's values to those of the form. Leaves out fields that the form doesn't have. */
    const toFormFields = (loaded: Partial<ChangeRequestTO>) => {
      const values: Record<string, unknown> = { ...loaded };
      values.files = values[receiptsField];
      for (const { field, toFormValue } of converters)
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

    const form = this.dialog.createForm({
      value: initialValue,
      rules: (fields) => {
        disabled(fields as SchemaPath<unknown>, () => !!pageParams.id());
        hideFields?.(fields);
        applyWhen(fields as SchemaPath<WithReceipts<Value>>, () => !pageParams.id(), rules);
      },
      loadInitialValue: async () => {
        const [requestId, recordId] = [pageParams.id(), getRecordId?.()];
        const recordPath =
          record.path + (requestId ? path`/request/${requestId}` : recordId ? path`/${recordId}` : '');
        const load = () =>
          this.api
            .get<ChangeRequestTO | null>(recordPath)
            .pipe(tap(requestId || recordId ? requireRecord : undefined));
        const isNew = !requestId && !!getRecordId && !recordId;
        if (!requestId && !isNew)
          this.undecidedRequest.set(
            await this.dialog.loadWithRetry(findUndecidedRequest, errorTexts.waiting),
          );
        // An empty form could overwrite the record with empty values, so the form opens only after the record is
        // loaded.
        const loaded =
          isNew || this.undecidedRequest()
            ? undefined
            : await this.dialog.loadWithRetry(load, errorTexts.load);
        if (loaded?.id) this.loadedRecord.set(loaded);
        this.isReady.set(true);
        if (this.undecidedRequest()) return null;
        return loaded?.id ? toForm(loaded) : undefined;
      },
      // A request and a dependent can have the same id. The prefix keeps their drafts apart.
      parentId: () => (pageParams.id() ? `request ${pageParams.id()}` : getRecordId?.()),
      send: ({ files, ...value }) => {
        const values = { ...value } as Record<string, string>;
        const convertedValues = converters.map(
          ({ field, toServerValue }) => [field, toServerValue(values[field])] as const,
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
      duplicateCheck: () => this.requestLists.loadByType('USER_PROFILE', () => true),
      withdraw: (request) => this.requestLists.withdrawIfUndecided(record.path, request),
      failureMessage: serverMessageOr(errorTexts.save),
    });
    this.form = form;
    return form;
  }

  /**
   * Returns whether the form can be sent, and shows an error if not. An invalid CPF has its own error, because no field
   * is empty then.
   */
  validateForm(): boolean {
    const errors = this.form?.().errorSummary() ?? [];
    const isCpf = errors.length > 0 && errors.every(({ kind }) => kind === 'cpf');
    return this.dialog.checkForm(isCpf ? INVALID_CPF : 'Favor preencher os campos obrigatórios');
  }

  /** The server calls that withdraw the displayed request and load its current status. */
  getWithdrawalCalls() {
    const id = this.pageParams?.id() ?? 0;
    return {
      withdrawalCall: this.api.send('POST', `${this.recordPath}/delete`, {
        id,
        status: this.pageParams?.statusString(),
      }),
      statusCall: this.api.get<ChangeRequestTO | null>(this.recordPath + path`/request/${id}`),
    };
  }
}

/** The providers of a page with a change request form. */
export const changeRequestProviders = [formDialog, ChangeRequest];
