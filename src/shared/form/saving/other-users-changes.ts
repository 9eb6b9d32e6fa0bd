import { inject } from '@angular/core';
import { AppEvents } from '../../../services/app-events';
import { Messages } from '../../../services/overlays/messages';
import { describeOtherUsersChange } from './describe-change';
import { listDifferingFields, mergeChangesOfTwoUsers, replaceFields } from './merge-changes';

interface ChangedValues<Value> {
  /** The value before the user's changes. */
  former: Value;
  mine: Value;
  /** The value as the server now returns it. */
  theirs: Value;
  /** The value of an earlier attempt to save whose response was lost. */
  sent?: Value;
}

/**
 * Merges the changes that other users have made to a record since the form was opened. If another user has changed the
 * same field, the user of the form decides whether to overwrite the other user's text.
 */
export class OtherUsersChanges<Value extends object> {
  private readonly events = inject(AppEvents);
  private readonly messages = inject(Messages);

  constructor(private readonly findFieldElement: (field: keyof Value) => HTMLElement | undefined) {}

  /** Returns undefined if the user doesn't want to overwrite another user's text. The form must then not be sent. */
  async mergeIfUserAgrees({ former, mine, theirs, sent }: ChangedValues<Value>): Promise<Value | undefined> {
    // An earlier attempt to save may have succeeded although its response was lost. Its changes are the user's own, so
    // they cause no conflict.
    const base = sent ? replaceFields(theirs, listDifferingFields(sent, theirs), former) : former;
    // If another user has changed the audience, the user of this form must agree before other people see the new text.
    const { value, conflicts } = mergeChangesOfTwoUsers(base, mine, theirs, ['audience']);
    if (conflicts.length) {
      // Refreshes the pages below the form, which still show the old record.
      this.events.publish('dataChanged');
      if (!(await this.askToOverwriteOtherUsersChanges(conflicts, base, theirs))) return undefined;
    }
    return value;
  }

  private askToOverwriteOtherUsersChanges(
    fields: readonly (keyof Value)[],
    former: Value,
    theirs: Value,
  ): Promise<boolean> {
    const changes = fields.map((field) => {
      const values = { former: former[field], theirs: theirs[field] };
      return describeOtherUsersChange(this.findFieldElement(field), values, (phrase) =>
        this.messages.translate(phrase),
      );
    });
    return this.messages.presentQuestion(
      'Outra pessoa alterou enquanto você escrevia',
      [this.messages.translate('Se você salvar, a alteração dela se perde.'), ...changes].join('\n\n'),
      'Salvar assim mesmo',
      'Cancelar',
    );
  }
}
