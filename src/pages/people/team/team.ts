import { Component, inject } from '@angular/core';
import { rxResource } from '@angular/core/rxjs-interop';
import { TranslatePipe } from '@ngx-translate/core';
import { map, switchMap } from 'rxjs';
import { Navigation } from '../../../navigation/navigation';
import type { TeamTO } from '../../../records/records';
import { Organisation } from '../../../services/organisation';
import { Api } from '../../../services/server/api';
import { FooterPodsBar } from '../../../shared/headers/footer-pods-bar';
import { PodHeader } from '../../../shared/headers/pod-header';
import { LoadStatus } from '../../../shared/lists/load-status';
import { JobTitlePipe } from '../../../shared/people/name-pipes';
import { PersonRow } from '../../../shared/people/person-row';
import { TreeNodeTemplate } from '../../../shared/tree-view/tree-node';
import { TreeView } from '../../../shared/tree-view/tree-view';
import { ui } from '../../../shared/ui';
import { buildTeamHierarchy, type TeamHierarchyNode } from './team-hierarchy';

/** The company's teams as a tree, each with its manager. */
@Component({
  selector: 'page-team',
  imports: [
    ui,
    FooterPodsBar,
    JobTitlePipe,
    LoadStatus,
    PersonRow,
    PodHeader,
    TreeNodeTemplate,
    TreeView,
    TranslatePipe,
  ],
  templateUrl: './team.html',
  styleUrl: './team.scss',
})
export class Team {
  private readonly api = inject(Api);
  private readonly navigation = inject(Navigation);
  private readonly organisation = inject(Organisation);

  protected readonly nodes = rxResource({
    stream: () =>
      this.api
        .get<TeamTO>('/team/defaultRootTeam')
        .pipe(
          switchMap((root) =>
            this.organisation.getTeams().pipe(map((teams) => [buildTeamHierarchy(root, teams)])),
          ),
        ),
  });

  protected goToMembers(selectedTeam: TeamHierarchyNode): void {
    void this.navigation.push('TeamMembersPage', { selectedTeam });
  }
}
