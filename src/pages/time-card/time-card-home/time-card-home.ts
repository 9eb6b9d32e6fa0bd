import { Component, computed, inject } from '@angular/core';
import { Tenant } from '../../../services/tenant';
import { FooterPodsBar } from '../../../shared/headers/footer-pods-bar';
import { PodHeader } from '../../../shared/headers/pod-header';
import { PunchCard } from '../punch-card';
import { PunchCardButtons } from '../punch-card-buttons';
import { PunchGrid } from '../punch-grid';

/** The user's own time card. */
@Component({
  selector: 'page-time-card-home',
  imports: [FooterPodsBar, PodHeader, PunchCardButtons, PunchGrid],
  template: `
    <app-pod-header page="TimeCard" [untranslatedTitle]="card.monthCaption()">
      <app-punch-card-buttons [card]="card" />
    </app-pod-header>
    <app-punch-grid [card]="card" />
    @if (isDisplayedWithoutTabs()) {
      <app-footer-pods-bar />
    }
  `,
})
export class TimeCardHome {
  private readonly configuration = inject(Tenant).configuration;

  protected readonly card = new PunchCard();
  /** True if the company doesn't allow requests about the time card. The page is then displayed without tabs. */
  protected readonly isDisplayedWithoutTabs = computed(() => !this.configuration()?.abonoControlInTimecard);
}
