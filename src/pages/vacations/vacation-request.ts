import { inject } from '@angular/core';
import { Messages } from '../../services/overlays/messages';
import { Api, path } from '../../services/server/api';
import { formatCalendarDay } from '../../shared/dates/calendar-day';
import type { RequestKind } from '../../shared/requests/request-kind';
import { findStatusBadge } from '../../shared/status-badge';
import { type ErpFeriasTO, vacationStatuses } from './records';

const toYesNoBadge = (isYes?: boolean) =>
  isYes ? { text: 'Sim', color: 'success' } : { text: 'Não', color: 'medium' };

/**
 * Describes how a vacation request is displayed, and how a manager approves or refuses it. Call it in an injection
 * context.
 */
export function createVacationRequestKind(): RequestKind<ErpFeriasTO> {
  const api = inject(Api);
  const messages = inject(Messages);
  const span = (first?: number, last?: number): string =>
    first && last
      ? `${formatCalendarDay(first)} ${messages.translate('até')} ${formatCalendarDay(last)}`
      : '';
  return {
    toView: ({ feriasDatas = [], ...request }) => ({
      user: request.user,
      isUndecided: request.statusString === 'REQUESTED',
      sections: [
        {
          facts: [
            ['Período Aquisitivo', span(request.inicioPeriodoAquisitivo, request.fimPeriodoAquisitivo)],
            ['Período Concessivo', span(request.inicioPeriodogozo, request.fimPeriodogozo)],
            ['Status', findStatusBadge(request.statusString, vacationStatuses)],
            ['Motivo da Recusa', request.statusString === 'REJECTED' ? request.message : undefined],
            ['Abono Pecuniário ?', toYesNoBadge(request.vendeu)],
          ],
        },
        ...feriasDatas.map((period, i) => ({
          heading:
            feriasDatas.length > 1
              ? messages.translate('{{number}}º Período de Férias', { number: i + 1 })
              : 'Período de Férias',
          facts: [
            ['Início', formatCalendarDay(period.dtInicio)],
            ['Fim', formatCalendarDay(period.dtFim)],
            ['Solicitou adiantamento 13º salário ?', toYesNoBadge(period.paga1aParc13)],
            ['Data de Pagamento', formatCalendarDay(period.dataPagamento)],
          ] as const,
        })),
      ],
    }),
    approve: {
      question: 'Você tem certeza que deseja APROVAR a solicitação de férias?',
      done: 'Solicitação aprovada com Sucesso',
      failure: 'Erro ao aprovar férias',
      send: ({ id }) => api.put(path`/erp/request/manager/ferias/${id}/approved`),
      isDone: ({ statusString }) => statusString === 'APPROVED',
    },
    refuse: {
      question: 'Descreva o motivo da recusa da solicitação.',
      done: 'Solicitação recusada com Sucesso',
      failure: 'Erro ao recusar férias',
      send: (request, message) => api.put('/erp/request/manager/ferias/rejected', { ...request, message }),
      isDone: ({ statusString, message }, reason) => statusString === 'REJECTED' && message === reason,
    },
    notifications: { entityType: 'ERPUSERSFERIAS', podType: 'vacations' },
  };
}
