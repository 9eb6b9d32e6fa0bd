import { Component, inject, signal } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { addIcons } from 'ionicons';
import { createOutline, star, starOutline } from 'ionicons/icons';
import { map } from 'rxjs';
import { Navigation } from '../../../navigation/navigation';
import { FooterPodsBar } from '../../../shared/headers/footer-pods-bar';
import { PodHeader } from '../../../shared/headers/pod-header';
import { EmptyCard } from '../../../shared/lists/empty-card';
import { ListContent } from '../../../shared/lists/list-content';
import { PAGE_SIZE_FOR_ALL_ROWS, PagedList } from '../../../shared/lists/paged-list';
import { ui } from '../../../shared/ui';
import { JobOpenings } from '../job-openings';
import type { JobOpportunityTO } from '../records';

addIcons({ createOutline, star, starOutline });

/** The jobs that employees can apply for. Managers also see closed jobs and can publish new jobs. */
@Component({
  selector: 'page-job-opportunity',
  imports: [ui, EmptyCard, FooterPodsBar, ListContent, PodHeader, TranslatePipe],
  template: `
    <app-pod-header page="JobOpportunity">
      @if (canManageJobs()) {
        <ion-button [attr.aria-label]="'Publicar vaga' | translate" (click)="openJobForm()">
          <ion-icon slot="icon-only" name="create-outline" />
        </ion-button>
      }
    </app-pod-header>
    <app-list-content [list]="openings">
      <ion-list class="card">
        <ion-item *row="let opening of openings" button [detail]="false" (click)="openJob(opening)">
          <ion-label class="ion-text-wrap">
            <h2>{{ opening.title }}</h2>
            <p>{{ opening.team?.name }}</p>
            @if (!canManageJobs() && hasUserAppliedForJob(opening)) {
              <span class="visually-hidden">{{ 'Sou candidato a vaga' | translate }}</span>
            }
          </ion-label>
          @if (canManageJobs()) {
            <ion-badge slot="end" [color]="opening.publicJobOpportunity ? 'success' : 'medium'">
              {{ (opening.publicJobOpportunity ? 'Aberta' : 'Fechada') | translate }}
            </ion-badge>
          } @else {
            <ion-icon
              slot="end"
              [name]="hasUserAppliedForJob(opening) ? 'star' : 'star-outline'"
              [color]="hasUserAppliedForJob(opening) ? 'primary' : 'medium'"
            />
          }
        </ion-item>
      </ion-list>
      <app-empty-card icon="star-outline" heading="Nenhum Registro" />
    </app-list-content>
    <app-footer-pods-bar />
  `,
})
export class JobOpportunity {
  private readonly navigation = inject(Navigation);
  private readonly jobOpenings = inject(JobOpenings);

  protected readonly canManageJobs = signal(false);
  protected readonly openings = new PagedList<JobOpportunityTO>(PAGE_SIZE_FOR_ALL_ROWS, () =>
    this.jobOpenings.loadJobOpenings().pipe(
      map(({ isManager, openings }) => {
        this.canManageJobs.set(isManager);
        return openings;
      }),
    ),
  );

  protected hasUserAppliedForJob({ id, userApplied }: JobOpportunityTO): boolean {
    return !!userApplied || this.jobOpenings.justAppliedJobIds().includes(id);
  }

  protected openJob(selectedJob: JobOpportunityTO): void {
    void this.navigation.push('JobOpportunityDetailPage', { selectedJob });
  }

  protected async openJobForm(): Promise<void> {
    if (await this.navigation.openModal('JobOpportunityFormPage')) this.openings.reloadAndScrollToTop();
  }
}
