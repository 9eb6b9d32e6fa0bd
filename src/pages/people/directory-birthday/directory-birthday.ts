import { Component } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { ui } from '../../../shared/ui';
import { BirthdayList } from '../birthday/birthday-list';

/** Today's birthdays, reached from the directory. */
@Component({
  selector: 'page-directory-birthday',
  imports: [ui, BirthdayList, TranslatePipe],
  template: `
    <ion-header>
      <ion-toolbar>
        <ion-buttons slot="start"><ion-back-button /></ion-buttons>
        <ion-title>{{ 'Aniversariantes' | translate }}</ion-title>
      </ion-toolbar>
    </ion-header>
    <ion-content><app-birthday-list /></ion-content>
  `,
})
export class DirectoryBirthday {}
