import { Component, inject } from '@angular/core';
import { Navigation } from '../../../navigation/navigation';
import { UserSearchPicker } from '../../../shared/people/user-search-picker';

/** Lets a form ask for one colleague; closing it without a choice hands nothing back. */
@Component({
  selector: 'page-select-user',
  imports: [UserSearchPicker],
  template: `
    <app-user-search-picker showUnit (selectUser)="navigation.close($event)" (closed)="navigation.close()" />
  `,
})
export class SelectUserPage {
  protected readonly navigation = inject(Navigation);
}
