import { Component, inject, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { addIcons } from 'ionicons';
import { starOutline } from 'ionicons/icons';
import { catchError, map, type Observable, of, switchMap, tap } from 'rxjs';
import { Navigation } from '../../../navigation/navigation';
import type { UserTO } from '../../../records/records';
import { Busy } from '../../../services/overlays/busy';
import { Messages } from '../../../services/overlays/messages';
import { Api, path } from '../../../services/server/api';
import { errorMessageOr } from '../../../services/server/server-errors';
import { RelativeTimePipe } from '../../../shared/dates/relative-time';
import { Detail } from '../../../shared/detail/detail';
import { DetailStatus } from '../../../shared/detail/detail-status';
import { FactRow } from '../../../shared/fact-row';
import { DetailHeader } from '../../../shared/headers/detail-header';
import { PersonRow } from '../../../shared/people/person-row';
import { SpanHtml } from '../../../shared/text/span-html';
import { ui } from '../../../shared/ui';
import { JobOpenings } from '../job-openings';
import type { JobOpportunityApplicantTO, JobOpportunityTO } from '../records';

addIcons({ starOutline });

/** The details of a job. Employees apply for it here. Managers see the applicants and can close the job. */
@Component({
  selector: 'page-job-opportunity-detail',
  imports: [ui, DetailHeader, DetailStatus, FactRow, PersonRow, RelativeTimePipe, SpanHtml, TranslatePipe],
  templateUrl: './job-opportunity-detail.html',
  styleUrl: './job-opportunity-detail.scss',
})
export class JobOpportunityDetailPage {
  /** The id of the job. Missing if the page was opened from the list of jobs. */
  readonly id = input<number | string>();
  readonly selectedJob = input<JobOpportunityTO>();

  private readonly api = inject(Api);
  private readonly busy = inject(Busy);
  private readonly messages = inject(Messages);
  private readonly navigation = inject(Navigation);
  private readonly jobOpenings = inject(JobOpenings);

  protected readonly detail = new Detail<JobOpportunityTO>({
    id: () => this.id() || this.selectedJob()?.id,
    initialRecord: () => this.selectedJob(),
    load: (id) => this.loadJob(id),
    managerRight: 'MANAGER_JOB_OPPORTUNITY',
  });

  protected toUser = ({ user, name, photoS3 }: JobOpportunityApplicantTO): UserTO => ({
    ...user,
    id: user?.id ?? 0,
    name,
    photoS3,
  });

  protected goToUser(selectedUser?: UserTO): void {
    if (selectedUser) void this.navigation.push('DirectoryDetail', { selectedUser });
  }

  protected async apply(jobId: number): Promise<void> {
    const isConfirmed = await this.messages.presentQuestion(
      'Tem certeza de que deseja candidatar-se?',
      'Clique no botão "confirmo" para confirmar sua candidatura à vaga. Após confirmar, não será possível reverter.',
      'Confirmo',
      'Cancelar',
    );
    const rememberApplication = () => this.jobOpenings.justAppliedJobIds.update((ids) => [...ids, jobId]);
    const request = this.api.send('POST', path`/jobOpportunity/apply/${jobId}`, { id: jobId });
    if (isConfirmed)
      await this.sendRequestAndGoBack(
        request.pipe(
          this.detail.recoverIfRecordShowsChange(({ userApplied }) => userApplied),
          tap(rememberApplication),
        ),
      );
  }

  /** Closes the job, so that employees can no longer apply for it. */
  protected expire(jobId: number): Promise<void> {
    const request = this.api.send('PUT', path`/jobOpportunity/expire/${jobId}`);
    return this.sendRequestAndGoBack(
      request.pipe(
        this.detail.recoverIfRecordShowsChange((opening) => opening.publicJobOpportunity === false),
      ),
    );
  }

  private async sendRequestAndGoBack(request: Observable<unknown>): Promise<void> {
    const { ok } = await this.busy.run(request, errorMessageOr('Erro ao salvar'));
    if (ok) await this.navigation.goBack();
    // The server may have saved the change although its response was lost, so the page shows the latest state of the
    // job.
    else this.detail.reload();
  }

  /**
   * Marks the job as read and loads its record. If the server returns an error or an incomplete record, the record from
   * the list of jobs is used.
   */
  private loadJob(jobId: number): Observable<JobOpportunityTO | null> {
    return this.api.get<JobOpportunityTO | null>(path`/jobOpportunity/read/${jobId}`).pipe(
      catchError(() => of(null)),
      switchMap((opening) =>
        opening?.publicJobOpportunity === undefined
          ? this.findJobInList(jobId, opening)
          : of({ ...this.selectedJob(), ...opening }),
      ),
    );
  }

  private findJobInList(
    id: number,
    incompleteOpening: JobOpportunityTO | null,
  ): Observable<JobOpportunityTO | null> {
    return this.jobOpenings
      .loadJobOpenings()
      .pipe(
        map(
          ({ openings }) =>
            openings.find((opening) => opening.id === id) ?? this.selectedJob() ?? incompleteOpening,
        ),
      );
  }
}
