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
  due: number;
  /** The age of the task in days. */
  days: number;
  group?: string;
  comments?: [by: number, text: string][];
}

const ANA = 1;
const BRUNO = 2;
const CARLA = 3;

export const tasks: SeedTask[] = [
  {
    title: 'Revisar a apresentação do novo ERP',
    description:
      '<p>Os números da página 7 mudaram. Veja também se o cronograma cabe em <b>um slide</b>.</p>',
    from: BRUNO,
    to: ANA,
    viewers: [CARLA, 12],
    priority: 'URGENT',
    status: 'OPEN',
    due: 1,
    days: 1,
    comments: [[BRUNO, 'A diretoria vê na quinta.']],
  },
  {
    title: 'Trocar o projetor da sala 3',
    description: 'A lâmpada queimou de novo. Orçamento aprovado.',
    from: CARLA,
    to: ANA,
    priority: 'HIGH',
    status: 'INPROGRESS',
    due: 4,
    days: 6,
  },
  {
    title: 'Liberar acesso à pasta de contratos',
    description: 'Para a nova analista do jurídico.',
    from: ANA,
    to: BRUNO,
    status: 'OPEN',
    due: 2,
    days: 2,
  },
  {
    title: 'Enviar fotos da inauguração',
    description: 'As melhores dez, em alta resolução.',
    from: ANA,
    to: BRUNO,
    viewers: [CARLA],
    status: 'FINISHED',
    due: -1,
    days: 9,
    comments: [[BRUNO, 'Mandei doze, não consegui escolher!']],
  },
  {
    title: 'Atualizar a lista de ramais',
    description: 'Faltam os da unidade de Bento Gonçalves.',
    from: CARLA,
    to: ANA,
    status: 'CLOSED',
    due: -20,
    days: 34,
  },
  {
    title: 'Migrar os cadastros de fornecedores',
    description: 'Planilha na pasta do projeto.',
    from: BRUNO,
    to: 12,
    priority: 'HIGH',
    status: 'INPROGRESS',
    due: 10,
    days: 5,
    group: 'Projeto Novo ERP',
  },
  {
    title: 'Marcar o treinamento das unidades',
    description: 'Uma turma de manhã e outra à tarde.',
    from: ANA,
    to: BRUNO,
    status: 'OPEN',
    due: 15,
    days: 3,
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
    from: [BRUNO, CARLA, 12][i % 3],
    to: ANA,
    status: 'OPEN',
    due: 6 + 2 * i,
    days: 3 + i,
  })),
];
