import { computed, inject, Injectable, type Signal, signal } from '@angular/core';
import { applyWhen, disabled, type FieldTree, type SchemaFn, type SchemaPath } from '@angular/forms/signals';
import { map, tap } from 'rxjs';
import { removeNonDigits } from '../../records/cpf';
import { toServerDateFormat, toYearMonthDay } from '../../records/day';
import type { FileTO } from '../../records/records';
import { Account } from '../../services/account';
import { Api, path } from '../../services/server/api';
import { serverMessageOr } from '../../services/server/server-errors';
import { FormDialog, formDialog } from '../form/form-dialog';
import { INVALID_CPF_TEXT } from '../form/rules/require-cpf';
import type { FormState } from '../form/saving/form-draft';
import type { ChangeRequestTO } from './records';
import { RequestLists } from './request-lists';

interface PageParams {
  /** The id of the earlier request that the page displays. Undefined or 0 if the page is a form for a new request. */
  id: Signal<number | undefined>;
  statusString: Signal<string | undefined>;
}

type WithReceipts<Value> = Value & { files: readonly FileTO[] };

interface ChangeableRecord<Value extends object> {
  /** The path of the server calls for this record, such as "/erp/users/rg". */
  path: string;
  /**
   * Needed if the user can have several records of this kind, such as dependents. Returns the id of the record to
   * change, or undefined for a new record.
   */
  getRecordId?: () => number | undefined;
  emptyValue: Value;
  /** Default values for a new record. All other fields begin empty. */
  newRecordDefaults?: Partial<NoInfer<Value>>;
  /** The fields that contain a date without a time. */
  dayFields?: readonly (keyof NoInfer<Value>)[];
  /** Fields that the server stores without separators, such as a CPF. Each function formats the digits for the user. */
  digitFormats?: { [Field in keyof NoInfer<Value>]?: (digits: string) => string };
  /** The server's name for the field with the receipts. The default is "files". */
  receiptsField?: string;
  rules: SchemaFn<WithReceipts<NoInfer<Value>>>;
  /** Rules that hide fields. Unlike `rules`, they also apply while an earlier request is displayed. */
  hideFields?: SchemaFn<WithReceipts<NoInfer<Value>>>;
  /** Returns additional values for the server. They replace form fields with the same name. */
  getExtraValues?: (value: NoInfer<Value>, loadedRecord?: Partial<NoInfer<Value>>) => object;
  /**
   * Error messages: `waiting` if searching for an earlier request fails, `load` if loading the record fails, and `save`
   * if sending the request fails.
   */
  errorTexts: Record<'waiting' | 'load' | 'save', string>;
}

/** Converts a field between its format in the form and its format on the server. */
interface FieldConverter {
  field: string;
  toFormValue: (known?: string | null) => string;
  toServerValue: (written: string) => string | null;
}

function throwIfRecordMissing(found: ChangeRequestTO | null): void {
  if (!found?.id) throw new Error('HR has no such record');
}

/**
 * The form with which a user asks HR to change a record, such as the home address. The page has four states:
 *
 * - Loading: `isFormDataLoaded` is false. If a server call fails, the user can try again.
 * - New request: the form begins with the current values of the record.
 * - Blocked: HR has not decided on the user's last request for this record (`requestAwaitingDecision`). Until then, the
 *   user can't send another one.
 * - Read-only: the user has opened a request from the list of sent requests (`showsEarlierRequest`). The user can
 *   withdraw the request until HR has processed it.
 */
@Injectable()
export class ChangeRequest {
  private readonly account = inject(Account);
  private readonly api = inject(Api);
  private readonly dialog = inject(FormDialog);
  private readonly requestLists = inject(RequestLists);

  readonly requestAwaitingDecision = signal<ChangeRequestTO | undefined>(undefined);
  /** The opened request. In a form for a new request, the record that the user wants to change. */
  private readonly loadedRecordOrChangeRequest = signal<ChangeRequestTO | undefined>(undefined);
  readonly rejectedRequest = computed(() =>
    this.loadedRecordOrChangeRequest()?.status === 'REJECTED'
      ? this.loadedRecordOrChangeRequest()
      : undefined,
  );
  /** True once the server's data has loaded and the form can be displayed. */
  readonly isFormDataLoaded = signal(false);

  private form?: FormState;
  private pageParams?: PageParams;
  private recordPath = '';
  readonly showsEarlierRequest = computed(() => !!this.pageParams?.id());
  readonly canWithdrawRequest = computed(
    () =>
      this.showsEarlierRequest() &&
      (this.loadedRecordOrChangeRequest()?.status ?? this.pageParams?.statusString()) === 'REQUESTED',
  );

  /**
   * Creates the form with the fields of the record and a field for receipts. Call this method in a field initialiser or
   * in the constructor of the page.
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
        toFormValue: toYearMonthDay,
        toServerValue: toServerDateFormat,
      })),
      ...Object.entries<((digits: string) => string) | undefined>(digitFormats).map(
        ([field, formatDigits]): FieldConverter => ({
          field,
          toFormValue: (text?: string | null) => formatDigits?.(text ?? '') ?? '',
          toServerValue: removeNonDigits,
        }),
      ),
    ];
    /** Converts the server's values to the fields of the form. Values without a form field are left out. */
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
      // The record's old receipts are not sent again with a new request.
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
            .pipe(tap(requestId || recordId ? throwIfRecordMissing : undefined));
        const isNew = !requestId && !!getRecordId && !recordId;
        if (!requestId && !isNew)
          this.requestAwaitingDecision.set(
            await this.dialog.loadWithRetry(findUndecidedRequest, errorTexts.waiting),
          );
        // The form opens only after the record has loaded. Otherwise the user could overwrite the record with empty
        // values.
        const loaded =
          isNew || this.requestAwaitingDecision()
            ? undefined
            : await this.dialog.loadWithRetry(load, errorTexts.load);
        if (loaded?.id) this.loadedRecordOrChangeRequest.set(loaded);
        this.isFormDataLoaded.set(true);
        if (this.requestAwaitingDecision()) return null;
        return loaded?.id ? toForm(loaded) : undefined;
      },
      // A request and a dependent can have the same id, so requests get a prefix in the draft key.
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
          ...getExtraValues?.(
            value as unknown as Value,
            this.loadedRecordOrChangeRequest() as Partial<Value> | undefined,
          ),
          [receiptsField]: files,
        };
        return this.api.send('POST', `${record.path}/`, body);
      },
      record: {
        load: (id) => this.api.get<ChangeRequestTO>(record.path + path`/request/${id}`),
        // The id of the request must not replace the form's `id` field, which contains the id of the changed record.
        read: (request) => toFormFields({ ...request, id: undefined }),
      },
      duplicateCheck: () => this.requestLists.loadByType('USER_PROFILE', () => true),
      withdraw: (request) => this.requestLists.withdrawUndecidedRequest(record.path, request),
      failureMessage: serverMessageOr(errorTexts.save),
    });
    this.form = form;
    return form;
  }

  /** Returns true if the form has no errors. Otherwise shows an error message. */
  validateForm(): boolean {
    const errors = this.form?.().errorSummary() ?? [];
    const isCpf = errors.length > 0 && errors.every(({ kind }) => kind === 'cpf');
    return this.dialog.validateBeforeSaving(
      isCpf ? INVALID_CPF_TEXT : 'Favor preencher os campos obrigatórios',
    );
  }

  /** Returns the server calls that withdraw the displayed request and load its current status. */
  createServerCallsToWithdrawRequest() {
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

export const changeRequestProviders = [formDialog, ChangeRequest];
