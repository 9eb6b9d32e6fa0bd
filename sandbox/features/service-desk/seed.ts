import { HOUR_MS } from '../../clock.ts';
import type { Company } from '../../company.ts';
import type { DeskTicket } from './desk.ts';

export const SERVICE_DESK_ANALYST_NAME = 'Priscila Ramos (Service Desk)';

type Seed = Pick<DeskTicket, 'status' | 'category' | 'description' | 'surveyKind'> &
  Partial<Omit<DeskTicket, 'comments'>> & {
    hoursAgo: number;
    comments?: [author: string, text: string, hoursAgo: number][];
  };

/** The demo employee has a ticket in every status. Some tickets wait for the approval of the other demo users. */
const seeds: Seed[] = [
  {
    hoursAgo: 2,
    creatorId: 7,
    approverId: 2,
    status: 'APP',
    category: 'Tecnologia.Equipamentos.Notebook.Novo equipamento',
    description: 'O atual tem seis anos e desliga sozinho durante as reuniões.',
    surveyKind: 'TI',
    questions: [
      { pergunta: 'Qual modelo atende você?', resposta: 'Leve, para viagens' },
      { pergunta: 'Em que unidade será entregue?', resposta: 'Matriz Caxias' },
    ],
    tasks: [
      { tarefa: 'Aprovação do gestor', status: 'Pendente' },
      { tarefa: 'Atendimento', status: 'Aguardar' },
    ],
  },
  {
    hoursAgo: 5,
    approverId: 2,
    status: 'APP',
    category: 'Tecnologia.Acessos.Pasta de rede',
    description: 'Preciso da pasta do projeto novo ERP.',
    surveyKind: 'TI',
    tasks: [{ tarefa: 'Aprovação do gestor', status: 'Pendente' }],
  },
  {
    hoursAgo: 9,
    creatorId: 12,
    approverId: 2,
    status: 'APP',
    category: 'Tecnologia.Equipamentos.Celular corporativo',
    description: 'Para os plantões de fim de semana.',
    surveyKind: 'TI',
  },
  {
    hoursAgo: 12,
    creatorId: 2,
    approverId: 3,
    status: 'APP',
    category: 'Tecnologia.Acessos.VPN.Primeiro acesso',
    description: 'Acesso remoto para a equipe de sobreaviso.',
    surveyKind: 'TI',
    questions: [{ pergunta: 'Para quantas pessoas?', resposta: 'Quatro' }],
    tasks: [{ tarefa: 'Aprovação do gestor', status: 'Pendente' }],
    comments: [[SERVICE_DESK_ANALYST_NAME, 'O acesso vale também nos feriados?', 10]],
    files: [{ descricao: 'Escala', url: '', tipo: '0', pasta: '2026', nomeZipado: 'escala.pdf' }],
  },
  {
    hoursAgo: 20,
    status: 'AEUR',
    category: 'Tecnologia.Equipamentos.Notebook.Conserto',
    description: 'A tela pisca quando o cabo se mexe.',
    surveyKind: 'TI',
    sla: 2,
    questions: [{ pergunta: 'O que acontece ao ligar?', resposta: 'Liga, mas a tela pisca.' }],
    tasks: [{ tarefa: 'Atendimento', status: 'Pendente' }],
    comments: [[SERVICE_DESK_ANALYST_NAME, 'Consegue deixar o notebook conosco amanhã de manhã?', 3]],
    files: [
      {
        descricao: 'Termo de responsabilidade',
        url: '',
        tipo: '0',
        pasta: '2026/termos',
        nomeZipado: 'termo & recibo.pdf',
      },
    ],
  },
  {
    hoursAgo: 26,
    status: 'RE',
    category: 'Tecnologia.Acessos.Senha bloqueada',
    description: 'Bloqueou depois das férias.',
    surveyKind: 'TI',
    tasks: [{ tarefa: 'Atendimento', status: 'Concluida' }],
    comments: [[SERVICE_DESK_ANALYST_NAME, 'Desbloqueada. Pode tentar de novo?', 22]],
  },
  {
    hoursAgo: 49,
    status: 'WIP',
    category: 'Centro de Serviços Compartilhados.Manutenção Predial.Ar-condicionado',
    description: 'Pinga em cima da mesa de reunião.',
    surveyKind: 'CSC',
    sla: 1,
    tasks: [{ tarefa: 'Visita técnica', status: 'Pendente' }],
  },
  {
    hoursAgo: 80,
    status: 'CL',
    category: 'Centro de Serviços Compartilhados.Serviços ao Funcionário.Crachá',
    description: 'O crachá não abre mais a catraca.',
    surveyKind: 'CSC',
    closedOn: 60,
    tasks: [{ tarefa: 'Emissão', status: 'Concluida' }],
  },
  {
    hoursAgo: 130,
    status: 'CL',
    category: 'Comunicação Interna.Materiais.Cartaz ou banner',
    description: 'Banner para a semana de segurança.',
    surveyKind: 'Comunicação',
    closedOn: 100,
  },
  {
    hoursAgo: 200,
    status: 'AWTVNDR',
    category: 'Tecnologia.Equipamentos.Monitor',
    description: 'Um segundo monitor para a mesa.',
    surveyKind: 'TI',
    sla: 2,
  },
  {
    hoursAgo: 400,
    status: 'CL',
    category: 'Tecnologia.Acessos.VPN.Não conecta',
    description: 'Erro 809 ao conectar de casa.',
    surveyKind: 'TI',
    closedOn: 390,
    isRated: true,
  },
  {
    hoursAgo: 700,
    status: 'CNCL',
    category: 'Centro de Serviços Compartilhados.Serviços ao Funcionário.Vale-transporte',
    description: 'Mudança de linha; não é mais preciso.',
    surveyKind: 'CSC',
    closedOn: 690,
  },
];

export function createExampleTickets({ people }: Company): DeskTicket[] {
  const now = Date.now();
  const ago = (hours: number) => now - hours * HOUR_MS;
  return seeds.map(({ hoursAgo, comments = [], closedOn, creatorId = 1, ...seed }, i) => ({
    id: 4100 - i,
    creatorId: people.some(({ id }) => id === creatorId) ? creatorId : 1,
    affectedId: creatorId,
    openedOn: ago(hoursAgo),
    closedOn: closedOn === undefined ? undefined : ago(closedOn),
    sla: 0,
    isRated: false,
    tasks: [],
    questions: [],
    files: [],
    // Each sandbox needs a copy of its own, because tickets change.
    ...structuredClone(seed),
    comments: comments.map(([author, text, hours]) => ({ author, text, on: ago(hours) })),
  }));
}
