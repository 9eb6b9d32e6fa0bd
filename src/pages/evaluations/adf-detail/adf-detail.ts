import { Component, computed, inject, input } from '@angular/core';
import { rxResource } from '@angular/core/rxjs-interop';
import { TranslatePipe } from '@ngx-translate/core';
import { addIcons } from 'ionicons';
import { analyticsOutline, eyeOutline, peopleOutline } from 'ionicons/icons';
import { map, type Observable, of, switchMap } from 'rxjs';
import { Navigation } from '../../../navigation/navigation';
import { parseRecordId } from '../../../records/parse-id';
import { Account } from '../../../services/account';
import { Api, path } from '../../../services/server/api';
import { DetailHeader } from '../../../shared/headers/detail-header';
import { EmptyCard } from '../../../shared/lists/empty-card';
import { ListStatus } from '../../../shared/lists/list-status';
import { LoadStatus } from '../../../shared/lists/load-status';
import { PAGE_SIZE_FOR_ALL_ROWS, PagedList } from '../../../shared/lists/paged-list';
import { PersonRow } from '../../../shared/people/person-row';
import { ui } from '../../../shared/ui';
import type { AdfControlStatusTO, AdfControlTO, AdfManagerRolesTO } from '../records';
import { TeamEvaluations } from '../team-evaluations';

addIcons({ analyticsOutline, eyeOutline, peopleOutline });

type OwnEvaluation = AdfControlTO & AdfControlStatusTO;

/** An evaluation cycle, with the user's own evaluation and the evaluations of the user's team. */
@Component({
  selector: 'page-adf-detail',
  imports: [ui, DetailHeader, EmptyCard, ListStatus, LoadStatus, PersonRow, TeamEvaluations, TranslatePipe],
  template: `
    <app-detail-header [heading]="evaluationCycleTitle()" />
    <ion-content>
      <app-load-status [resource]="rolesResource" />
      @if (isUserEvaluatedInCycle()) {
        <ion-list-header>{{ 'Minha Avaliação' | translate }}</ion-list-header>
        @if (ownEvaluation.rows().at(0); as evaluation) {
          @if (evaluation.showResults && evaluation.evaluated; as me) {
            <ion-list class="card">
              <app-person-row [user]="me" (click)="openOwnEvaluationResult(evaluation)">
                <p>{{ me.team }}</p>
                <span slot="end" class="result">
                  <ion-icon name="eye-outline" aria-hidden="true" />
                  {{ 'Resultado' | translate }}
                </span>
              </app-person-row>
            </ion-list>
          } @else if (evaluation.waitingResults) {
            <app-empty-card icon="analytics-outline" heading="Avaliação Pendente">
              {{ 'O seu gestor ainda não realizou sua avaliação. Aguarde.' | translate }}
            </app-empty-card>
          } @else {
            <app-empty-card icon="analytics-outline" heading="O resultado ainda não está disponível" />
          }
        }
        <app-list-status [list]="ownEvaluation">
          <app-empty-card icon="analytics-outline" heading="Não há avaliações" />
        </app-list-status>
      }
      @if (isUserTeamLeader()) {
        <ion-list-header>{{ 'Avaliações da Minha Equipe' | translate }}</ion-list-header>
        <app-team-evaluations [evaluations]="teamEvaluations.rows()" warnsAboutExpiredCycle />
        <app-list-status [list]="teamEvaluations">
          <app-empty-card icon="people-outline" heading="Não há Membros para avaliar" />
        </app-list-status>
      }
    </ion-content>
  `,
  styles: `
    .result {
      display: flex;
      align-items: center;
      gap: 6px;
      color: var(--ion-color-primary);
      font-weight: 600;
    }
  `,
})
export class AdfDetail {
  /** The id of the evaluation cycle. */
  readonly id = input<number | string>();

  private readonly account = inject(Account);
  private readonly api = inject(Api);
  private readonly navigation = inject(Navigation);

  private readonly evaluationCycleId = computed(() => parseRecordId(this.id()));
  protected readonly rolesResource = rxResource({
    params: () => this.evaluationCycleId(),
    stream: ({ params: id }) => this.api.get<AdfManagerRolesTO>(path`/adf/${id}/team/rootManager`),
  });
  private readonly managerRolesOfUser = computed(() =>
    this.rolesResource.hasValue() ? this.rolesResource.value() : undefined,
  );
  protected readonly isUserEvaluatedInCycle = computed(
    () => this.rolesResource.hasValue() && !this.managerRolesOfUser()?.rootTeamManager,
  );
  protected readonly isUserTeamLeader = computed(
    () => !!this.managerRolesOfUser()?.rootTeamManager || !!this.managerRolesOfUser()?.teamManager,
  );

  /** The user's own evaluation, in a list with one row. A `PagedList` is used because it refreshes automatically. */
  protected readonly ownEvaluation = new PagedList<OwnEvaluation>(PAGE_SIZE_FOR_ALL_ROWS, () => {
    const [cycleId, userId] = [this.evaluationCycleId(), this.account.loggedUser()?.id];
    return this.isUserEvaluatedInCycle() && cycleId && userId
      ? this.loadOwnEvaluation(path`/adf/control/user/${userId}/adf/${cycleId}`)
      : undefined;
  });
  protected readonly evaluationCycleTitle = computed(
    () => this.ownEvaluation.rows().at(0)?.adf?.title || 'Avaliação de Desempenho',
  );
  protected readonly teamEvaluations = new PagedList<AdfControlTO>(PAGE_SIZE_FOR_ALL_ROWS, () => {
    const id = this.evaluationCycleId();
    return this.isUserTeamLeader() && id
      ? this.api.get(path`/adf/${id}/team/listADFControlByManager`, { status: 'ALL' })
      : undefined;
  });

  private loadOwnEvaluation(apiPath: string): Observable<OwnEvaluation[]> {
    return this.api
      .get<AdfControlTO | null>(apiPath)
      .pipe(
        switchMap((evaluation) =>
          evaluation?.id
            ? this.api
                .get<AdfControlStatusTO>(path`/adf/control/${evaluation.id}/status`)
                .pipe(map((status) => [{ ...evaluation, ...status, status: evaluation.status }]))
            : of([]),
        ),
      );
  }

  protected openOwnEvaluationResult({ id, evaluated }: OwnEvaluation): void {
    void this.navigation.openModal('AdfUserResult', { id, userId: evaluated?.id });
  }
}
