import type { TaskStatus, TaskTO } from '../../../src/pages/tasks/records.ts';

export interface SeedTask {
  title: string;
  description: string;
  from: number;
  to: number;
  viewers?: number[];
  priority?: TaskTO['priority'];
  status: Exclude<TaskStatus, 'OPENINPROGRESS'>;
  /** The number of days until the deadline. Negative for late tasks. */
  dueInDays: number;
  createdDaysAgo: number;
  group?: string;
  comments?: [by: number, text: string][];
}

const DEMO_EMPLOYEE_ID = 1;
const DEMO_MANAGER_ID = 2;
const DEMO_ADMINISTRATOR_ID = 3;

export const tasks: SeedTask[] = [
  {
    title: 'Revisar a apresentação do novo ERP',
    description:
      '<p>Os números da página 7 mudaram. Veja também se o cronograma cabe em <b>um slide</b>.</p>',
    from: DEMO_MANAGER_ID,
    to: DEMO_EMPLOYEE_ID,
    viewers: [DEMO_ADMINISTRATOR_ID, 12],
    priority: 'URGENT',
    status: 'OPEN',
    dueInDays: 1,
    createdDaysAgo: 1,
    comments: [[DEMO_MANAGER_ID, 'A diretoria vê na quinta.']],
  },
  {
    title: 'Trocar o projetor da sala 3',
    description: 'A lâmpada queimou de novo. Orçamento aprovado.',
    from: DEMO_ADMINISTRATOR_ID,
    to: DEMO_EMPLOYEE_ID,
    priority: 'HIGH',
    status: 'INPROGRESS',
    dueInDays: 4,
    createdDaysAgo: 6,
  },
  {
    title: 'Liberar acesso à pasta de contratos',
    description: 'Para a nova analista do jurídico.',
    from: DEMO_EMPLOYEE_ID,
    to: DEMO_MANAGER_ID,
    status: 'OPEN',
    dueInDays: 2,
    createdDaysAgo: 2,
  },
  {
    title: 'Enviar fotos da inauguração',
    description: 'As melhores dez, em alta resolução.',
    from: DEMO_EMPLOYEE_ID,
    to: DEMO_MANAGER_ID,
    viewers: [DEMO_ADMINISTRATOR_ID],
    status: 'FINISHED',
    dueInDays: -1,
    createdDaysAgo: 9,
    comments: [[DEMO_MANAGER_ID, 'Mandei doze, não consegui escolher!']],
  },
  {
    title: 'Atualizar a lista de ramais',
    description: 'Faltam os da unidade de Bento Gonçalves.',
    from: DEMO_ADMINISTRATOR_ID,
    to: DEMO_EMPLOYEE_ID,
    status: 'CLOSED',
    dueInDays: -20,
    createdDaysAgo: 34,
  },
  {
    title: 'Migrar os cadastros de fornecedores',
    description: 'Planilha na pasta do projeto.',
    from: DEMO_MANAGER_ID,
    to: 12,
    priority: 'HIGH',
    status: 'INPROGRESS',
    dueInDays: 10,
    createdDaysAgo: 5,
    group: 'Projeto Novo ERP',
  },
  {
    title: 'Marcar o treinamento das unidades',
    description: 'Uma turma de manhã e outra à tarde.',
    from: DEMO_EMPLOYEE_ID,
    to: DEMO_MANAGER_ID,
    status: 'OPEN',
    dueInDays: 15,
    createdDaysAgo: 3,
    group: 'Projeto Novo ERP',
  },
  ...[
    'Conferir o inventário de notebooks',
    'Testar o backup do servidor de arquivos',
    'Configurar a impressora do RH',
    'Documentar a rede da fábrica',
    'Renovar o certificado do site',
    'Ajudar a Helena com a planilha de metas',
    'Instalar o leitor de crachás da portaria',
    'Revisar a página do manual sobre senhas',
    'Preparar o notebook do novo colega',
    'Arquivar os chamados de novembro',
    'Medir o sinal do Wi-Fi no refeitório',
  ].map((title, i): SeedTask => ({
    title,
    description: 'Combine o melhor horário comigo.',
    from: [DEMO_MANAGER_ID, DEMO_ADMINISTRATOR_ID, 12][i % 3],
    to: DEMO_EMPLOYEE_ID,
    status: 'OPEN',
    dueInDays: 6 + 2 * i,
    createdDaysAgo: 3 + i,
  })),
];
