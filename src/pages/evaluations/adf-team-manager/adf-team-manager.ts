import { Component, inject, signal } from '@angular/core';
import { rxResource } from '@angular/core/rxjs-interop';
import { addIcons } from 'ionicons';
import { analyticsOutline } from 'ionicons/icons';
import { map, type Observable, of, switchMap } from 'rxjs';
import { Busy } from '../../../services/overlays/busy';
import { Api, path } from '../../../services/server/api';
import { errorMessageOr } from '../../../services/server/server-errors';
import { PodHeader } from '../../../shared/headers/pod-header';
import { EmptyCard } from '../../../shared/lists/empty-card';
import { FilterButton } from '../../../shared/lists/filter-button';
import { LoadStatus } from '../../../shared/lists/load-status';
import { onRefresh } from '../../../shared/refresh-triggers';
import { ui } from '../../../shared/ui';
import type { AdfControlTO, AdfTO } from '../records';
import { TeamEvaluations } from '../team-evaluations';

addIcons({ analyticsOutline });

/** The people whom the user evaluates in the current evaluation cycle. */
@Component({
  selector: 'page-adf-team-manager',
  imports: [ui, EmptyCard, FilterButton, LoadStatus, PodHeader, TeamEvaluations],
  template: `
    <app-pod-header page="AdfTeamManager" heading="Avaliar Minha Equipe">
      <app-filter-button
        heading="Filtrar Avaliações"
        [filters]="statusFilters"
        [value]="selectedStatusFilter()"
        (valueChange)="filterTeamByStatus($event)"
      />
    </app-pod-header>
    <ion-content>
      @if (activeCycle.hasValue()) {
        @let cycle = activeCycle.value();
        @if (!cycle) {
          <app-empty-card icon="analytics-outline" heading="Não há avaliações ativas no momento" />
        } @else if (cycle.team.length) {
          <app-team-evaluations [evaluations]="cycle.team" />
        } @else {
          <app-empty-card icon="analytics-outline" heading="Não há membros para o status especificado" />
        }
      } @else {
        <app-load-status [resource]="activeCycle" />
      }
    </ion-content>
  `,
})
export class AdfTeamManager {
  private readonly api = inject(Api);
  private readonly busy = inject(Busy);

  protected readonly statusFilters = [
    { text: 'Todas', value: 'ALL' },
    { text: 'Pendentes', value: 'PENDING_EVALUATOR' },
    { text: 'Finalizadas', value: 'FINISHED' },
  ];
  protected readonly selectedStatusFilter = signal('ALL');
  private readonly teamReloadCount = signal(0);
  protected readonly activeCycle = rxResource({
    params: () => this.teamReloadCount(),
    stream: () =>
      this.api
        .get<AdfTO | null>('/adf/active')
        .pipe(
          switchMap((cycle) => (cycle?.id ? this.loadTeam(cycle.id, this.selectedStatusFilter()) : of(null))),
        ),
  });

  constructor() {
    onRefresh(() => this.refreshTeam());
  }

  private refreshTeam(): void {
    const cycle = this.activeCycle.hasValue() && this.activeCycle.value();
    const status = this.selectedStatusFilter();
    if (cycle)
      this.loadTeam(cycle.id, status).subscribe({
        // The user may have selected another status in the meantime.
        next: (refreshed) => status === this.selectedStatusFilter() && this.activeCycle.set(refreshed),
        error: console.error,
      });
  }

  /** Filters the team's evaluations by status. The current list stays visible until the filtered list has loaded. */
  protected async filterTeamByStatus(evaluationStatus: string): Promise<void> {
    const cycle = this.activeCycle.hasValue() && this.activeCycle.value();
    if (cycle) {
      const outcome = await this.busy.run(
        this.loadTeam(cycle.id, evaluationStatus),
        errorMessageOr('Não foi possível carregar'),
      );
      if (!outcome.ok) return;
      this.activeCycle.set(outcome.value);
    }
    this.selectedStatusFilter.set(evaluationStatus);
    // If the team's evaluations have not loaded yet, they are requested again, now with the selected status.
    if (!this.activeCycle.hasValue()) this.teamReloadCount.update((count) => count + 1);
  }

  private loadTeam(
    cycleId: number,
    evaluationStatus: string,
  ): Observable<{ id: number; team: readonly AdfControlTO[] }> {
    return this.api
      .getList<AdfControlTO>(path`/adf/${cycleId}/team/listADFControlByManager`, { status: evaluationStatus })
      .pipe(map((team) => ({ id: cycleId, team })));
  }
}
