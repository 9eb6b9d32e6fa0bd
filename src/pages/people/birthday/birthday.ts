import { Component } from '@angular/core';
import { FooterPodsBar } from '../../../shared/headers/footer-pods-bar';
import { PodHeader } from '../../../shared/headers/pod-header';
import { BirthdayList } from './birthday-list';

/** Today's birthdays, opened from the menu. */
@Component({
  selector: 'page-birthday',
  imports: [BirthdayList, FooterPodsBar, PodHeader],
  template: `
    <app-pod-header page="Birthday" untranslatedTitle="Aniversariantes" />
    <app-birthday-list />
    <app-footer-pods-bar />
  `,
})
export class Birthday {}
