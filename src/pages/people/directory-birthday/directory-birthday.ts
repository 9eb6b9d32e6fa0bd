import { Component } from '@angular/core';
import { DetailHeader } from '../../../shared/headers/detail-header';
import { ui } from '../../../shared/ui';
import { BirthdayList } from '../birthday/birthday-list';

/** Today's birthdays, reached from the directory. */
@Component({
  selector: 'page-directory-birthday',
  imports: [ui, BirthdayList, DetailHeader],
  template: `
    <app-detail-header heading="Aniversariantes" />
    <ion-content><app-birthday-list /></ion-content>
  `,
})
export class DirectoryBirthday {}
