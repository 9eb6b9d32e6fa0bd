import { Component, computed, inject, input } from '@angular/core';
import { rxResource } from '@angular/core/rxjs-interop';
import { TranslatePipe } from '@ngx-translate/core';
import { Navigation } from '../../../navigation/navigation';
import type { UserTO } from '../../../records/records';
import { Api, path } from '../../../services/api';
import { DetailHeader } from '../../../shared/headers/detail-header';
import { LoadStatus } from '../../../shared/lists/load-status';
import { JobTitlePipe } from '../../../shared/people/name-pipes';
import { PersonRow } from '../../../shared/people/person-row';
import { ui } from '../../../shared/ui';
import type { TeamHierarchyNode } from '../team/team-hierarchy';

/** Who leads a team and who belongs to it. */
@Component({
  selector: 'page-team-members',
  imports: [ui, DetailHeader, JobTitlePipe, LoadStatus, PersonRow, TranslatePipe],
  templateUrl: './team-members.html',
})
export class TeamMembersPage {
  private readonly api = inject(Api);
  private readonly navigation = inject(Navigation);

  readonly selectedTeam = input.required<TeamHierarchyNode>();

  protected readonly members = rxResource({
    params: () => this.selectedTeam().id,
    stream: ({ params: id }) => this.api.getList<UserTO>(path`/team/${id}/members`),
  });

  protected readonly groups = computed(() => {
    const { manager } = this.selectedTeam();
    return [
      ...(manager ? [{ title: 'Gestor', people: [manager] }] : []),
      ...(this.members.hasValue() ? [{ title: 'Membros', people: this.members.value() ?? [] }] : []),
    ];
  });

  protected openProfile(selectedUser: UserTO): void {
    void this.navigation.push('DirectoryDetail', { selectedUser });
  }
}
