import type { FileTO } from '../../../src/records/records.ts';
import { DAY_MS } from '../../clock.ts';
import type { Person } from '../../seed/people.ts';
import type { HrRequest, HrRequestStore, NewHrRequest } from './desk.ts';
import { getHrRecords } from './records.ts';

/** Creates earlier requests of the person, with at least one in each status. */
export function createExampleRequests(
  desk: HrRequestStore,
  person: Person,
  hr: Person,
  receipt: () => FileTO,
): void {
  const { ctps, cnh, rg, tituloEleitor } = getHrRecords(person);
  const change = (kind: string, tipoString: string, record?: object): NewHrRequest => ({
    list: 'USER_PROFILE',
    kind,
    tipoString,
    values: { ...record, files: [receipt()] },
  });
  const benefit = (kind: string, tipoString: string, values: NewHrRequest['values'] = {}): NewHrRequest => ({
    list: 'USER_BENEFITS',
    kind,
    tipoString,
    values,
  });
  const badge = (kitCracha: boolean): NewHrRequest => ({
    list: 'USER_REQUESTS',
    kind: 'cracha',
    tipoString: 'Crachá',
    values: { kitCracha },
  });
  const blurred = '<p>A foto está <b>tremida</b> e não dá para ler o número. Envie outra, por favor.</p>';
  const wishes: [wish: NewHrRequest, message?: string, ...steps: string[]][] = [
    [change('tituloEleitor', 'Titulo de Eleitor', tituloEleitor), undefined, 'CANCELLED'],
    [change('rg', 'RG', rg), undefined, 'APPROVED'],
    [change('cnh', 'CNH', cnh), blurred, 'REJECTED'],
    [change('ctps', 'CTPS', ctps)],
    [badge(true), undefined, 'INPROGRESS', 'FINISHED'],
    [badge(false), '<p>O crachá anterior ainda está ativo.</p>', 'REJECTED'],
    [benefit('planoSaude', 'Plano de Saúde'), undefined, 'CANCELLED'],
    [benefit('mensalidadeEscolar', 'Mensalidade Escolar', { files: [receipt()] }), undefined, 'APPROVED'],
    [
      benefit('materialEscolar', 'Material Escolar', { files: [receipt()], value: '350,00' }),
      undefined,
      'INPROGRESS',
      'FINISHED',
    ],
    [
      benefit('valeTransporte', 'Auxílio Vale Transporte', {
        rotas: [{ erpRotaId: { linha: 'Centro / Matriz' }, qtd: 44 }],
      }),
      undefined,
      'INPROGRESS',
      'FINISHED',
    ],
    [
      benefit('creche', 'Auxílio Creche', { files: [receipt()] }),
      '<p>Recibo sem o CNPJ da escola.</p>',
      'REJECTED',
    ],
    [benefit('moradia', 'Auxílio Moradia'), undefined, 'INPROGRESS'],
    [benefit('seguroVida', 'Seguro de Vida'), undefined, 'IN_URN'],
    [benefit('previdenciaPrivada', 'Previdência Privada'), undefined, 'WAITING_USER'],
    [benefit('planoOdonto', 'Plano Odontológico')],
  ];
  for (const [i, [wish, message, ...steps]] of wishes.entries()) {
    const request: HrRequest = desk.addRequest(person, wish);
    request.createdOn -= (3 * (wishes.length - i) - 1) * DAY_MS;
    for (const [step, status] of steps.entries())
      Object.assign(desk.decideRequest(request.id, hr, status, message).steps[status] ?? {}, {
        on: request.createdOn + (step + 1) * DAY_MS,
      });
  }
}
