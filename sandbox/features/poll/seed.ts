/** A poll that exists when the sandbox starts. Questions without options are answered in a text field. */
export interface SeedPoll {
  /**
   * Left out on polls without correct answers. In this list, the entries with a type are the ones
   * whose questions all have `right`.
   */
  type?: 'QUIZ' | 'CONFERENCE_TYPE_QUIZ';
  preTitle: string;
  title: string;
  /**
   * HTML, unlike the title: the entries wrap the text in a paragraph, and one of them uses bold.
   */
  description: string;
  picture?: string;
  by: number;
  /** How many days ago the poll was published. */
  days: number;
  /** How many days ago the poll ended. Missing if people can still answer it. */
  ended?: number;
  showResults?: boolean;
  campaign?: boolean;
  /**
   * The name of a group, not an id. Of the entries below, only the ERP poll has one.
   */
  group?: string;
  keywords?: string[];
  /** True if the demo employee has answered the poll. */
  answered?: boolean;
  /** The number of other people who have answered. */
  votes: number;
  /**
   * `right` is the zero-based index of the correct option, so 0 is a real answer and must not be
   * treated as missing. In the question about the tomatoes, `right: 1` means '9'. Whoever reorders
   * the options has to change `right` too. `least` is given on just one question, with 2 for the
   * five weekdays.
   */
  questions: { title: string; options?: string[]; least?: number; right?: number }[];
}

/**
 * Six polls are written out, and five ended ones are generated after them. For i = 0 to 4, `days`
 * runs from 40 to 160 and `ended` from 25 to 145, so each of these was open for 15 days. `ended`
 * must stay smaller than `days`, or a poll would end before it was published. `votes` grows from
 * 90 to 214. Each subject begins with its article because the title puts a bare "d" before it: 'a
 * festa junina' becomes 'da festa junina'. The list isn't sorted by date.
 */
export const polls: SeedPoll[] = [
  {
    preTitle: 'Refeitório',
    title: 'O que você quer no cardápio de janeiro?',
    description:
      '<p>A nova nutricionista monta o cardápio <b>com a gente</b>. Leva um minuto: conte o que não pode faltar.</p>',
    picture: '/media/nuvra/massa-720.jpg',
    by: 3,
    days: 1,
    showResults: true,
    campaign: true,
    keywords: ['culinária', 'bem-estar'],
    votes: 86,
    questions: [
      {
        title: 'Qual prato não pode faltar?',
        options: ['Massa da casa', 'Feijoada', 'Peixe grelhado', 'Opção vegetariana'],
      },
      {
        title: 'Em quais dias você almoça no refeitório?',
        options: ['Segunda', 'Terça', 'Quarta', 'Quinta', 'Sexta'],
        least: 2,
      },
      { title: 'Que receita da sua família você gostaria de ver aqui?' },
    ],
  },
  {
    type: 'QUIZ',
    preTitle: 'Segurança',
    title: 'Você sabe evacuar o prédio?',
    description: '<p>Três perguntas rápidas antes do simulado da próxima semana.</p>',
    by: 12,
    days: 3,
    keywords: ['segurança', 'cipa'],
    votes: 41,
    questions: [
      {
        title: 'Onde fica o ponto de encontro da matriz?',
        options: ['Estacionamento B', 'Recepção', 'Refeitório'],
        right: 0,
      },
      { title: 'O alarme tocou. E o elevador?', options: ['Uso se estiver vazio', 'Nunca uso'], right: 1 },
      { title: 'Qual é o ramal de emergência?', options: ['199', '4000', '4120'], right: 0 },
    ],
  },
  {
    preTitle: 'Comunicação',
    title: 'Como você prefere receber os avisos da fábrica?',
    description: '<p>Queremos falar menos e melhor.</p>',
    by: 2,
    days: 6,
    showResults: true,
    answered: true,
    votes: 203,
    questions: [{ title: 'Escolha um canal', options: ['Timeline', 'E-mail', 'Mural', 'Reunião de turno'] }],
  },
  {
    type: 'CONFERENCE_TYPE_QUIZ',
    preTitle: 'Convenção',
    title: 'Quiz da palestra de abertura',
    description: '<p>Responda durante o evento.</p>',
    by: 3,
    days: 8,
    votes: 0,
    questions: [
      { title: 'Quem abriu a convenção?', options: ['A presidente', 'O diretor industrial'], right: 0 },
    ],
  },
  {
    type: 'QUIZ',
    preTitle: 'Produtos',
    title: 'Quanto você conhece os nossos molhos?',
    description: '<p>Vale um almoço para a equipe com a melhor média.</p>',
    picture: '/media/nuvra/cafe.jpg',
    by: 2,
    days: 12,
    answered: true,
    votes: 118,
    questions: [
      { title: 'Em que ano saiu a primeira lata?', options: ['1964', '1971', '1980'], right: 0 },
      { title: 'Quantos tomates vão em um pote?', options: ['4', '9', '15'], right: 1 },
    ],
  },
  {
    preTitle: 'Grupo',
    title: 'Qual o melhor dia para a virada do ERP?',
    description: '<p>Só para quem está no projeto.</p>',
    by: 1,
    days: 2,
    group: 'Projeto Novo ERP',
    showResults: true,
    votes: 5,
    questions: [{ title: 'Escolha um fim de semana', options: ['7 e 8 de março', '14 e 15 de março'] }],
  },
  ...['a festa junina', 'o curso de inglês', 'o bicicletário', 'a nova copa', 'o plano de saúde'].map(
    (subject, i): SeedPoll => ({
      preTitle: 'Sua opinião',
      title: `O que você achou d${subject}?`,
      description: '<p>Obrigado a todos que participaram.</p>',
      by: 3,
      days: 40 + 30 * i,
      ended: 25 + 30 * i,
      answered: i % 2 === 0,
      votes: 90 + 31 * i,
      questions: [{ title: 'Sua nota', options: ['Gostei muito', 'Gostei', 'Pode melhorar'] }],
    }),
  ),
];
