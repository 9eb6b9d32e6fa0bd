import { Component, computed, inject, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { addIcons } from 'ionicons';
import { ribbon } from 'ionicons/icons';
import { Navigation } from '../../../navigation/navigation';
import type { UserTO } from '../../../records/records';
import { Api, path } from '../../../services/server/api';
import { Detail } from '../../../shared/detail/detail';
import { DetailStatus } from '../../../shared/detail/detail-status';
import { DetailHeader } from '../../../shared/headers/detail-header';
import { KeywordBadge } from '../../../shared/keyword-badge';
import { LocalNumberPipe } from '../../../shared/local-number';
import { ColleagueRow } from '../../../shared/people/colleague-row';
import { ui } from '../../../shared/ui';
import type { ExpertiseBadgeTO, ExpertiseStandingTO } from '../records';

addIcons({ ribbon });

/** An expertise badge, with the progress of the signed-in user and of their colleagues. */
@Component({
  selector: 'page-expertise-detail',
  imports: [ui, ColleagueRow, DetailHeader, DetailStatus, KeywordBadge, LocalNumberPipe, TranslatePipe],
  templateUrl: './expertise-detail.html',
  styleUrl: './expertise-detail.scss',
})
export class ExpertiseDetailPage {
  readonly selectedExpertise = input.required<ExpertiseBadgeTO>();

  private readonly api = inject(Api);
  private readonly navigation = inject(Navigation);

  protected readonly detail = new Detail<ExpertiseBadgeTO>({
    id: () => this.selectedExpertise().id,
    initialRecord: () => this.selectedExpertise(),
    load: (id) => this.api.get(path`/expertiseBadge/${id}`),
    managerRight: 'MANAGER_EXPERTISE',
  });
  protected readonly expertiseProgressOfSignedInUser = computed(() => {
    const own: Partial<ExpertiseStandingTO> = this.detail.record()?.loggedUserExpertiseBadgeUser ?? {};
    return { score: own.score ?? 0, percent: own.percent ?? 0, expertise: own.expertise };
  });
  protected readonly standings = computed(() =>
    (this.detail.record()?.listExpertiseBadgeUser ?? []).flatMap(({ user, ...progress }) =>
      user ? { ...progress, user, id: user.id } : [],
    ),
  );

  protected openProfile(selectedUser: UserTO): void {
    void this.navigation.push('DirectoryDetail', { selectedUser });
  }
}
