import { Component, inject, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { Api, path } from '../../../services/server/api';
import { formatCalendarDay } from '../../../shared/dates/calendar-day';
import { Detail } from '../../../shared/detail/detail';
import { FileRow } from '../../../shared/files/file-row';
import { RequestDetail } from '../../../shared/requests/request-detail';
import type { RequestKind } from '../../../shared/requests/request-kind';
import { findStatusBadge } from '../../../shared/status-badge';
import { ui } from '../../../shared/ui';
import { statusesByText, type TimeCardAbonoTO, toUserWithFullName } from '../records';
import { formatInDeviceTimeZone } from '../time-card-dates';

/** A request to excuse missing hours. Employees see their own request, managers approve or refuse it. */
@Component({
  selector: 'page-time-card-abono-detail',
  imports: [ui, FileRow, RequestDetail, TranslatePipe],
  template: `
    <app-request-detail [kind]="requestKind" [detail]="detail" [forManager]="!!managerId()">
      @if (detail.record()?.attachments; as attachments) {
        @if (attachments.length) {
          <ion-list-header>{{ 'Anexos' | translate }}</ion-list-header>
          <ion-list class="card">
            @for (file of attachments; track $index) {
              <app-file-row [file]="file" />
            }
          </ion-list>
        }
      }
    </app-request-detail>
  `,
})
export class TimeCardAbonoDetailPage {
  readonly id = input<number>();
  /** The id of the manager who has opened the request. Undefined if employees open their own request. */
  readonly managerId = input<number>();

  private readonly api = inject(Api);

  protected readonly detail = new Detail<TimeCardAbonoTO>({
    id: () => this.id(),
    load: (id) => this.api.get(path`/timeCard/abono/${id}`),
  });
  protected readonly requestKind: RequestKind<TimeCardAbonoTO> = {
    toView: (request) => ({
      user: toUserWithFullName(request.requestUser),
      isUndecided: request.statusString === 'Pendente',
      sections: [
        {
          heading: this.managerId() ? 'Informações Gerais' : undefined,
          facts: [
            ['Tipo', request.typeString],
            ['Motivo', request.motivo?.title],
            ['Data do abono', formatCalendarDay(request.requestStartDate)],
            ['Deseja Abonar', request.typeString === 'Atrasou' ? request.hourInString : undefined],
            ['Status', findStatusBadge(request.statusString, statusesByText)],
            ['Criado em', formatInDeviceTimeZone(request.creationDate)],
            ['Observações do Solicitante', request.comment],
            ['Motivo da Recusa', request.statusString === 'Recusado' ? request.commentDecline : undefined],
          ],
        },
      ],
    }),
    approve: {
      question: 'Você tem certeza que deseja APROVAR a solicitação de abono?',
      done: 'Solicitação aprovada com sucesso',
      failure: 'Erro ao atualizar solicitação',
      send: ({ id }) => this.approveOrRefuse(id, 'ACCEPTED', null),
      isDone: ({ statusString }) => statusString === 'Aprovado',
    },
    refuse: {
      question: 'Descreva o motivo da recusa do abono.',
      done: 'Solicitação recusada com sucesso',
      failure: 'Erro ao atualizar solicitação',
      send: ({ id }, reason) => this.approveOrRefuse(id, 'DECLINED', reason),
      isDone: ({ statusString, commentDecline }, reason) =>
        statusString === 'Recusado' && commentDecline === reason,
    },
    withdraw: {
      question: 'Você confirma a exclusão da solicitação de abono ?',
      done: 'Solicitação excluída com Sucesso',
      failure: 'Erro ao excluir abono',
      send: ({ id }) => this.api.send('DELETE', path`/timeCard/deleteAbono/${id}`),
    },
    notifications: { entityType: 'TIMECARDABONO', podType: 'timeCard' },
  };

  private approveOrRefuse(abonoId: number, status: 'ACCEPTED' | 'DECLINED', commentDecline: string | null) {
    return this.api.send('POST', '/timeCard/status', { commentDecline }, { status, abonoId });
  }
}
