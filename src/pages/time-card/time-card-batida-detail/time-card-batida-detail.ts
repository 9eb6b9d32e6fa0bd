import { Component, inject, input } from '@angular/core';
import { Messages } from '../../../services/overlays/messages';
import { Api, path } from '../../../services/server/api';
import { formatCalendarDay } from '../../../shared/dates/calendar-day';
import { Detail } from '../../../shared/detail/detail';
import { RequestDetail } from '../../../shared/requests/request-detail';
import type { RequestKind } from '../../../shared/requests/request-kind';
import { findStatusBadge } from '../../../shared/status-badge';
import { type BatidaAlteracaoTO, statusesByText, toUserWithFullName } from '../records';
import { formatInDeviceTimeZone } from '../time-card-dates';

/**
 * A request to add a missing punch to the time card. Employees see their own request, managers approve or refuse it.
 */
@Component({
  selector: 'page-time-card-batida-detail',
  imports: [RequestDetail],
  template: '<app-request-detail [kind]="requestKind" [detail]="detail" [forManager]="!!managerId()" />',
})
export class TimeCardBatidaDetailPage {
  readonly id = input<number>();
  /** The id of the manager who is viewing the request. Undefined if the employee who made the request is viewing it. */
  readonly managerId = input<number>();

  private readonly api = inject(Api);
  private readonly messages = inject(Messages);

  protected readonly detail = new Detail<BatidaAlteracaoTO>({
    id: () => this.id(),
    load: (id) => this.api.get(path`/timeCard/batida/alteracao/${id}`),
  });
  protected readonly requestKind: RequestKind<BatidaAlteracaoTO> = {
    toView: (request) => ({
      user: toUserWithFullName(request.user),
      isUndecided: request.status === 'Pendente',
      sections: [
        {
          heading: this.managerId() ? 'Informações Gerais' : undefined,
          facts: [
            ['Data da Batida', formatCalendarDay(request.dataBatida)],
            [
              'Ordem da Batida',
              this.messages.translate({ '1': 'Entrada', '2': 'Saída' }[request.ordemBatida ?? ''] ?? ''),
            ],
            ['Hora da Batida', request.horario],
            ['Status', findStatusBadge(request.status, statusesByText)],
            ['Criado em', formatInDeviceTimeZone(request.createdOn)],
            ['Motivo da Recusa', request.status === 'Recusado' ? request.message : undefined],
          ],
        },
      ],
    }),
    approve: {
      question: 'Você tem certeza que deseja APROVAR a solicitação de batida?',
      done: 'Solicitação aprovada com sucesso',
      failure: 'Erro ao aprovar solicitação',
      send: ({ id }) => this.api.send('PUT', path`/timeCard/batida/alteracao/aprovar/${id}`),
      isDone: ({ status }) => status === 'Aprovado',
    },
    refuse: {
      question: 'Descreva o motivo da recusa da batida.',
      done: 'Solicitação recusada com sucesso',
      failure: 'Erro ao recusar solicitação',
      send: (request, message) =>
        this.api.send('PUT', '/timeCard/batida/alteracao/rejeitar', { ...request, message }),
      isDone: ({ status, message }, reason) => status === 'Recusado' && message === reason,
    },
    withdraw: {
      question: 'Você confirma a exclusão da solicitação de batida ?',
      done: 'Solicitação excluída com Sucesso',
      failure: 'Erro ao excluir batida',
      send: ({ id }) => this.api.send('DELETE', path`/timeCard/batida/alteracao/cancelar/${id}`),
    },
    notifications: { entityType: 'TIMECARD_BATIDA_ALTERTACAO', podType: 'timeCard' },
  };
}
