import { Component, computed, inject, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { Navigation } from '../../../navigation/navigation';
import type { UserTO } from '../../../records/records';
import { Api, path } from '../../../services/server/api';
import { DetailHeader } from '../../../shared/headers/detail-header';
import { ListStatus } from '../../../shared/lists/list-status';
import { PAGE_SIZE_FOR_ALL_ROWS, PagedList } from '../../../shared/lists/paged-list';
import { JobTitlePipe } from '../../../shared/people/name-pipes';
import { PersonRow } from '../../../shared/people/person-row';
import { repeatWhilePageIsVisible } from '../../../shared/refresh-triggers';
import { ui } from '../../../shared/ui';
import type { TeamHierarchyNode } from '../team/team-hierarchy';

/** The manager and the members of a team. */
@Component({
  selector: 'page-team-members',
  imports: [ui, DetailHeader, JobTitlePipe, ListStatus, PersonRow, TranslatePipe],
  templateUrl: './team-members.html',
})
export class TeamMembersPage {
  private readonly api = inject(Api);
  private readonly navigation = inject(Navigation);

  readonly selectedTeam = input.required<TeamHierarchyNode>();

  protected readonly members = new PagedList<UserTO>(PAGE_SIZE_FOR_ALL_ROWS, () =>
    this.api.get(path`/team/${this.selectedTeam().id}/members`),
  );

  protected readonly managerAndMembers = computed(() => {
    const { manager } = this.selectedTeam();
    return [
      ...(manager ? [{ title: 'Gestor', people: [manager] }] : []),
      ...(this.members.state() === 'loaded' ? [{ title: 'Membros', people: this.members.rows() }] : []),
    ];
  });

  constructor() {
    repeatWhilePageIsVisible(() => this.members.refresh());
  }

  protected openProfile(selectedUser: UserTO): void {
    void this.navigation.push('DirectoryDetail', { selectedUser });
  }
}
