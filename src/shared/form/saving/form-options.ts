import type { SchemaFn } from '@angular/forms/signals';
import type { Observable } from 'rxjs';
import type { MatchOptions } from './find-sent-record';

/** Describes a form to `FormDialog.createForm`: its initial value and the server calls that load and send it. */
export interface FormOptions<Value extends object, Stored extends object, Answer> {
  /** The initial value of a new record. */
  value: Value;
  rules?: SchemaFn<Value>;
  /**
   * Loads initial values for a new record. Returns undefined if there are none, and null if the form can't be sent yet,
   * for example because an earlier request is still undecided. Closing the form then keeps the draft.
   */
  loadInitialValue?: () => Promise<NoInfer<Value> | null | undefined>;
  /** The id of the group or other record to which the new record belongs. Each group has a separate draft. */
  parentId?: () => number | string | undefined;
  /**
   * The functions that load a record and convert it to the fields of the form. Forms that can only create records have
   * no `id`. They use the functions if the response to `send` is lost, to find the new record in the server's list.
   */
  record?: ChangeableRecord<NoInfer<Value>, Stored> | (MatchOptions<Stored> & { id?: undefined });
  /** Sends the value to the server. `stored` is the record as last loaded, or undefined for a new record. */
  send: (value: NoInfer<Value>, stored?: NoInfer<Stored>) => Observable<Answer>;
  /**
   * Loads the server's list that will contain the new record. If the response to `send` is lost, the form searches this
   * list, so that the record is not created twice. The list must be complete or begin with the newest record.
   *
   * - "unknown": no list contains the record. The user decides whether to send the record again.
   * - "harmless": the form sends again without a search, because duplicates do no harm.
   */
  duplicateCheck: (sent: NoInfer<Value>) => Observable<readonly object[] | null> | 'unknown' | 'harmless';
  /**
   * Withdraws a saved request, so that the user can send a corrected one. Returns undefined if the request can no
   * longer be withdrawn. Add this function only if the server rejects duplicates: after a lost response, the form then
   * sends the request again without asking the user.
   */
  withdraw?: (stored: NoInfer<Stored>) => Observable<unknown> | undefined;
  /** True if the form still has to send something after the record is saved, such as files. */
  hasMoreToSend?: (value: NoInfer<Value>) => boolean;
  /** The default is "Erro ao salvar". */
  failureMessage?: string | ((error: unknown) => string);
}

/** The functions with which the form loads an existing record and converts it to the form's fields. */
interface ChangeableRecord<Value extends object, Stored extends object> {
  /** The id of the record to change. Undefined, an empty text or 0 means a new record. */
  id: () => unknown;
  load: (id: number) => Observable<Stored | null>;
  read: (stored: Stored) => Value;
  /** True if the record can't be changed after it has been saved, such as a post in a group. */
  isFinalOnceSaved?: () => boolean;
}
