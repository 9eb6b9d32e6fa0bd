import { Component, inject, signal } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { addIcons } from 'ionicons';
import { createOutline, lockClosed, lockOpen, peopleOutline } from 'ionicons/icons';
import { map } from 'rxjs';
import { Navigation } from '../../../navigation/navigation';
import type { WorkGroupTO } from '../../../records/records';
import { Menu } from '../../../services/menu';
import { Messages } from '../../../services/overlays/messages';
import { Permissions } from '../../../services/permissions';
import { Api } from '../../../services/server/api';
import { FooterPodsBar } from '../../../shared/headers/footer-pods-bar';
import { PodHeader } from '../../../shared/headers/pod-header';
import { EmptyCard } from '../../../shared/lists/empty-card';
import { FilterButton } from '../../../shared/lists/filter-button';
import { ListContent } from '../../../shared/lists/list-content';
import { PagedList } from '../../../shared/lists/paged-list';
import { LocalNumberPipe } from '../../../shared/local-number';
import { Avatar } from '../../../shared/people/avatar';
import { ui } from '../../../shared/ui';

addIcons({ createOutline, lockClosed, lockOpen, peopleOutline });

const membershipFilters = [
  { text: 'Todos os Grupos', value: 'ALL' },
  { text: 'Meus Grupos', value: 'MEMBER' },
] as const;

/** The company's work groups. Closed groups can be opened only by their members. */
@Component({
  selector: 'page-work-group',
  imports: [
    ui,
    Avatar,
    EmptyCard,
    FilterButton,
    FooterPodsBar,
    ListContent,
    LocalNumberPipe,
    PodHeader,
    TranslatePipe,
  ],
  templateUrl: './work-group.html',
  styleUrl: './work-group.scss',
})
export class WorkGroup {
  private readonly api = inject(Api);
  private readonly navigation = inject(Navigation);
  protected readonly menu = inject(Menu);
  private readonly messages = inject(Messages);
  private readonly rights = inject(Permissions);

  protected readonly membershipFilters = membershipFilters;
  protected readonly selectedMembershipFilter = signal<(typeof membershipFilters)[number]['value']>('ALL');
  protected readonly groups = new PagedList<WorkGroupTO>(10, (start, length) =>
    this.api
      .get<{ data: WorkGroupTO[] }>('/group/workGroup/list', {
        start,
        length,
        type: this.selectedMembershipFilter(),
      })
      .pipe(map(({ data }) => data)),
  );
  protected readonly isManager = this.rights.hasPermission('MANAGER_WORKGROUP');

  protected isGroupClosedToUser({ locked, member }: WorkGroupTO): boolean {
    return locked === true && member !== true;
  }

  protected openGroup(group: WorkGroupTO): void {
    if (this.isGroupClosedToUser(group)) {
      alert(this.messages.translate('Esse Grupo é Fechado'));
      this.groups.refresh();
    } else void this.navigation.push('WorkGroupDetail', { id: group.id });
  }

  protected async openNewGroupForm(): Promise<void> {
    const isSaved = await this.navigation.openModal('WorkGroupForm');
    if (isSaved) this.groups.reloadAndScrollToTop();
  }
}
