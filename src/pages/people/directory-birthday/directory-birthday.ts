import { Component } from '@angular/core';
import { DetailHeader } from '../../../shared/headers/detail-header';
import { BirthdayList } from '../birthday/birthday-list';

/** Today's birthdays, opened from the directory. */
@Component({
  selector: 'page-directory-birthday',
  imports: [BirthdayList, DetailHeader],
  template: `
    <app-detail-header heading="Aniversariantes" />
    <app-birthday-list />
  `,
})
export class DirectoryBirthday {}
