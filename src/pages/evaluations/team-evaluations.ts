import { booleanAttribute, Component, inject, input } from '@angular/core';
import { Navigation } from '../../navigation/navigation';
import { Messages } from '../../services/overlays/messages';
import { PersonRow } from '../../shared/people/person-row';
import { StatusBadge } from '../../shared/status-badge';
import { ui } from '../../shared/ui';
import { type AdfControlTO, evaluationStatuses } from './records';

/**
 * The people whom the user evaluates. A tap on a person opens the evaluation form, or the result if the evaluation is
 * finished.
 */
@Component({
  selector: 'app-team-evaluations',
  imports: [ui, PersonRow, StatusBadge],
  template: `
    <ion-list class="card">
      <ng-container *row="let evaluation of evaluations()">
        @if (evaluation.evaluated; as person) {
          <app-person-row
            [user]="person"
            [button]="hasKnownStatus(evaluation)"
            (click)="openEvaluation(evaluation)"
          >
            <p>{{ person.team }}</p>
            <app-status-badge slot="end" [status]="evaluation.status" [statusTable]="statuses" />
          </app-person-row>
        }
      </ng-container>
    </ion-list>
  `,
})
export class TeamEvaluations {
  readonly evaluations = input.required<readonly AdfControlTO[]>();
  /** True if a message appears when the user opens a pending evaluation of an expired cycle. */
  readonly warnsAboutExpiredCycle = input(false, { transform: booleanAttribute });

  private readonly messages = inject(Messages);
  private readonly navigation = inject(Navigation);
  protected readonly statuses = evaluationStatuses;

  protected hasKnownStatus = ({ status }: AdfControlTO): boolean => !!status && status in evaluationStatuses;

  protected async openEvaluation({ id, status, adf, evaluated }: AdfControlTO): Promise<void> {
    if (status === 'PENDING_EVALUATOR') {
      if (this.warnsAboutExpiredCycle() && adf?.expired)
        void this.messages.presentToast('Não é possivel responder a uma avaliação expirada!', 'danger');
      await this.navigation.openModal('AdfManagerAnswer', { id });
    } else if (status === 'FINISHED') {
      await this.navigation.openModal('AdfUserResult', { id, userId: evaluated?.id, isManagerView: true });
    }
  }
}
