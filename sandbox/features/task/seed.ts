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
  /** The age of the task in days. */
  createdDaysAgo: number;
  group?: string;
  comments?: [by: number, text: string][];
}

const ANA_ID = 1;
const BRUNO_ID = 2;
const CARLA_ID = 3;

export const tasks: SeedTask[] = [
  {
    title: 'Revisar a apresentação do novo ERP',
    description:
      '<p>Os números da página 7 mudaram. Veja também se o cronograma cabe em <b>um slide</b>.</p>',
    from: BRUNO_ID,
    to: ANA_ID,
    viewers: [CARLA_ID, 12],
    priority: 'URGENT',
    status: 'OPEN',
    dueInDays: 1,
    createdDaysAgo: 1,
    comments: [[BRUNO_ID, 'A diretoria vê na quinta.']],
  },
  {
    title: 'Trocar o projetor da sala 3',
    description: 'A lâmpada queimou de novo. Orçamento aprovado.',
    from: CARLA_ID,
    to: ANA_ID,
    priority: 'HIGH',
    status: 'INPROGRESS',
    dueInDays: 4,
    createdDaysAgo: 6,
  },
  {
    title: 'Liberar acesso à pasta de contratos',
    description: 'Para a nova analista do jurídico.',
    from: ANA_ID,
    to: BRUNO_ID,
    status: 'OPEN',
    dueInDays: 2,
    createdDaysAgo: 2,
  },
  {
    title: 'Enviar fotos da inauguração',
    description: 'As melhores dez, em alta resolução.',
    from: ANA_ID,
    to: BRUNO_ID,
    viewers: [CARLA_ID],
    status: 'FINISHED',
    dueInDays: -1,
    createdDaysAgo: 9,
    comments: [[BRUNO_ID, 'Mandei doze, não consegui escolher!']],
  },
  {
    title: 'Atualizar a lista de ramais',
    description: 'Faltam os da unidade de Bento Gonçalves.',
    from: CARLA_ID,
    to: ANA_ID,
    status: 'CLOSED',
    dueInDays: -20,
    createdDaysAgo: 34,
  },
  {
    title: 'Migrar os cadastros de fornecedores',
    description: 'Planilha na pasta do projeto.',
    from: BRUNO_ID,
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
    from: ANA_ID,
    to: BRUNO_ID,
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
    from: [BRUNO_ID, CARLA_ID, 12][i % 3],
    to: ANA_ID,
    status: 'OPEN',
    dueInDays: 6 + 2 * i,
    createdDaysAgo: 3 + i,
  })),
];
