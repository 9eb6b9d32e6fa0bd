import { Component, computed, inject, input } from '@angular/core';
import { Navigation } from '../../../navigation/navigation';
import { Menu } from '../../../services/menu';
import { DialogHeader } from '../../../shared/headers/dialog-header';
import type { TeamTreeNode } from '../../../shared/requests/team-tree';
import { PunchCard } from '../punch-card';
import { PunchCardButtons } from '../punch-card-buttons';
import { PunchGrid } from '../punch-grid';

/** The time card of a member of the user's team. */
@Component({
  selector: 'page-time-card-my-team-detail',
  imports: [DialogHeader, PunchCardButtons, PunchGrid],
  template: `
    <app-dialog-header [heading]="pageHeading()" cancelText="Fechar" (cancelled)="navigation.close()">
      <app-punch-card-buttons [card]="card" />
    </app-dialog-header>
    <app-punch-grid [card]="card" />
  `,
})
export class TimeCardMyTeamDetailPage {
  readonly selectedUser = input.required<TeamTreeNode>();

  private readonly menu = inject(Menu);
  protected readonly navigation = inject(Navigation);
  protected readonly card = new PunchCard(() => this.selectedUser());
  protected readonly pageHeading = computed(
    () => this.card.monthCaption() ?? this.menu.getPod('TimeCard')?.title ?? '',
  );
}
