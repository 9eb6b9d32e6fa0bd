import { Component, inject, input } from '@angular/core';
import { Api, path } from '../../../services/server/api';
import { Detail } from '../../../shared/detail/detail';
import { RequestDetail } from '../../../shared/requests/request-detail';
import type { RequestKind } from '../../../shared/requests/request-kind';
import { findStatusBadge } from '../../../shared/status-badge';
import { statusesByText, toUserWithFullName, type UserGradeHorarioTO } from '../records';
import { formatInDeviceTimeZone } from '../time-card-dates';

/** A request for different working hours. Employees see their own request, managers approve or refuse it. */
@Component({
  selector: 'page-time-card-grade-horario-detail',
  imports: [RequestDetail],
  template: '<app-request-detail [kind]="requestKind" [detail]="detail" [forManager]="!!managerId()" />',
})
export class TimeCardGradeHorarioDetailPage {
  readonly id = input<number>();
  /** The id of the manager who has opened the request. Undefined if employees open their own request. */
  readonly managerId = input<number>();

  private readonly api = inject(Api);

  protected readonly detail = new Detail<UserGradeHorarioTO>({
    id: () => this.id(),
    load: (id) => this.api.get(path`/timeCard/gradeHorario/${id}`),
  });
  protected readonly requestKind: RequestKind<UserGradeHorarioTO> = {
    toView: (request) => ({
      user: toUserWithFullName(request.user),
      isUndecided: request.status === 'Pendente',
      sections: [
        {
          heading: this.managerId() ? 'Informações Gerais' : undefined,
          facts: [
            ['Grade de Horário solicitada', request.gradeHorario?.horario],
            ['Código ERP da Grade', request.gradeHorario?.erpCode],
            ['Status', findStatusBadge(request.status, statusesByText)],
            ['Criado em', formatInDeviceTimeZone(request.createdOn, 'DD/MM/YYYY HH:mm')],
            ['Motivo da Recusa', request.status === 'Recusado' ? request.message : undefined],
          ],
        },
      ],
    }),
    approve: {
      question: 'Você tem certeza que deseja APROVAR a solicitação de alteração na Grade de Horário?',
      done: 'Solicitação aprovada com sucesso',
      failure: 'Erro ao aprovar solicitação',
      send: ({ id }) => this.api.send('PUT', path`/timeCard/gradeHorario/aprovar/${id}`),
      isDone: ({ status }) => status === 'Aprovado',
    },
    refuse: {
      question: 'Descreva o motivo da recusa da alteração na Grade de Horário.',
      done: 'Solicitação recusada com sucesso',
      failure: 'Erro ao recusar solicitação',
      send: (request, message) =>
        this.api.send('PUT', '/timeCard/gradeHorario/rejeitar', { ...request, message }),
      isDone: ({ status, message }, reason) => status === 'Recusado' && message === reason,
    },
    withdraw: {
      question: 'Você confirma a exclusão da solicitação de alteração na grade de horário ?',
      done: 'Solicitação excluída com Sucesso',
      failure: 'Erro ao excluir solicitação',
      send: ({ id }) => this.api.send('DELETE', path`/timeCard/gradeHorario/user/${id}`),
    },
    notifications: { entityType: 'TIMECARD_GRADE_HORARIO_SOLICITACOES', podType: 'timeCard' },
  };
}
