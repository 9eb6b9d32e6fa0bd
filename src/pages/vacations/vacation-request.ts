import { inject } from '@angular/core';
import { Api, path } from '../../services/api';
import { Messages } from '../../services/messages';
import { calendarDay } from '../../shared/dates/calendar-day';
import type { RequestKind } from '../../shared/requests/request-kind';
import { getBadge } from '../../shared/status-badge';
import { type ErpFeriasTO, vacationStatuses } from './records';

const yesOrNo = (isYes?: boolean) =>
  isYes ? { text: 'Sim', color: 'success' } : { text: 'Não', color: 'medium' };

/**
 * Describes how a vacation request is displayed, and how a manager approves or refuses it. Call it in an injection
 * context.
 */
export function vacationRequest(): RequestKind<ErpFeriasTO> {
  const api = inject(Api);
  const messages = inject(Messages);
  const span = (first?: number, last?: number): string =>
    first && last ? `${calendarDay(first)} ${messages.translate('até')} ${calendarDay(last)}` : '';
  return {
    view: ({ feriasDatas = [], ...request }) => ({
      user: request.user,
      isWaiting: request.statusString === 'REQUESTED',
      sections: [
        {
          facts: [
            ['Período Aquisitivo', span(request.inicioPeriodoAquisitivo, request.fimPeriodoAquisitivo)],
            ['Período Concessivo', span(request.inicioPeriodogozo, request.fimPeriodogozo)],
            ['Status', getBadge(request.statusString, vacationStatuses)],
            ['Motivo da Recusa', request.statusString === 'REJECTED' ? request.message : undefined],
            ['Abono Pecuniário ?', yesOrNo(request.vendeu)],
          ],
        },
        ...feriasDatas.map((period, i) => ({
          heading:
            feriasDatas.length > 1
              ? messages.translate('{{number}}º Período de Férias', { number: i + 1 })
              : 'Período de Férias',
          facts: [
            ['Início', calendarDay(period.dtInicio)],
            ['Fim', calendarDay(period.dtFim)],
            ['Solicitou adiantamento 13º salário ?', yesOrNo(period.paga1aParc13)],
            ['Data de Pagamento', calendarDay(period.dataPagamento)],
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
  };
}
