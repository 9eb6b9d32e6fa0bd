import { Component } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { DetailHeader } from '../../../shared/detail-header';
import { ui } from '../../../shared/ui';
import { BirthdayList } from '../birthday/birthday-list';

/** Today's birthdays, reached from the directory. */
@Component({
  selector: 'page-directory-birthday',
  imports: [ui, BirthdayList, DetailHeader, TranslatePipe],
  template: `
    <app-detail-header [heading]="'Aniversariantes' | translate" />
    <ion-content><app-birthday-list /></ion-content>
  `,
})
export class DirectoryBirthday {}
