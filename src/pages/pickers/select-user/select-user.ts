import { Component, inject } from '@angular/core';
import { Navigation } from '../../../navigation/navigation';
import { UserSearchPicker } from '../../../shared/people/user-search-picker';

/**
 * A dialog in which the user selects a colleague. Returns nothing if the user closes the dialog without a selection.
 */
@Component({
  selector: 'page-select-user',
  imports: [UserSearchPicker],
  template: `
    <app-user-search-picker
      showsCompany
      (selectUser)="navigation.close($event)"
      (closed)="navigation.close()"
    />
  `,
})
export class SelectUserPage {
  protected readonly navigation = inject(Navigation);
}
