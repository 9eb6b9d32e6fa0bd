import { Component, inject, input } from '@angular/core';
import { Navigation } from '../../navigation/navigation';
import type { AuditReaderTO } from '../../records/records';
import { LocalDatePipe } from '../dates/local-date';
import { ui } from '../ui';

/** Somebody who has read something, and when; leads to their profile. */
@Component({
  selector: 'app-audit-reader-row',
  imports: [ui, LocalDatePipe],
  template: `
    <ion-item button [detail]="false" lines="inset" (click)="goToUser()">
      <ion-label class="ion-text-wrap">{{ reader().fullName }}</ion-label>
      <ion-note slot="end">{{ reader().regDate | localDate }}</ion-note>
    </ion-item>
  `,
})
export class AuditReaderRow {
  readonly reader = input.required<AuditReaderTO>();
  private readonly navigation = inject(Navigation);

  protected goToUser(): void {
    void this.navigation.push('DirectoryDetail', { selectedUser: this.reader() });
  }
}
