/**
 * A session of the conference. It begins `hour` hours after the start of the sandbox, or before it if `hour` is
 * negative, and lasts `hours` hours.
 */
interface Talk {
  /**
   * May be a fraction. With `hour` -0.5 and `hours` 2, a session starts 30 minutes before the
   * sandbox and ends 90 minutes after it, so there is something to show as running right after the
   * start.
   */
  hour: number;
  /**
   * Only the three sessions that surround the start of the sandbox set this. The others leave the
   * length to the code that reads the list.
   */
  hours?: number;
  /**
   * The trainings on profiles repeat some of these titles as separate texts, so renaming a session
   * here does not rename it there.
   */
  title: string;
  /**
   * Plain text that guests see with the session. It is unrelated to the `category` of a sponsor.
   */
  category: string;
  /**
   * An HTML fragment, not plain text. The guest calls put it into a paragraph as it is, so inline
   * tags work, and a literal "<" or "&" has to be written as an entity.
   */
  about: string;
  /**
   * The guest calls use the name alone for the session type and the agenda item, and append the
   * name of the venue for the location of the session itself.
   */
  room: string;
  /**
   * Left out for sessions that state no limit, such as the opening.
   */
  seats?: number;
  /** True if the session belongs to the forum, the second meeting of the conference. */
  isForum?: true;
}

/**
 * The names are assigned by position, so changing their order moves every session to another room.
 */
const [stage, studio, garden] = ['Palco Araucária', 'Sala Estúdio', 'Tenda do Jardim'];

/**
 * Sessions are listed by ascending `hour`, and those that run in parallel share exactly the same
 * value, such as the three at -0.5. The staff calls group sessions by equal start times, so a
 * parallel session at -0.4 would end up in a time slot of its own. Sessions with the same `hour`
 * are in different rooms; keep this when you add one. Two sessions belong to the forum, one at
 * -0.5 and one at 2, and both run next to sessions of the main meeting.
 */
export const talks: readonly Talk[] = [
  {
    hour: -28,
    title: 'Abertura: de onde viemos',
    category: 'Empresa',
    about:
      'Da cozinha de duas irmãs a catorze empresas: o que ficou igual desde 1968, e o que precisa mudar agora.',
    room: stage,
  },
  {
    hour: -26,
    title: 'O que nossos clientes cozinham às terças',
    category: 'Mercado',
    about: 'Quarenta famílias nos deixaram olhar suas panelas. O resultado não parece com nossos comerciais.',
    room: stage,
  },
  {
    hour: -26,
    title: 'Oficina: atendimento que encanta',
    category: 'Atendimento',
    about: 'Em duplas, com casos reais das lojas. Traga o seu mais difícil.',
    room: studio,
    seats: 24,
  },
  {
    hour: -24,
    title: 'Segurança alimentar na prática',
    category: 'Qualidade',
    about: 'O que um auditor olha primeiro, e por quê.',
    room: studio,
    seats: 30,
  },
  {
    hour: -4,
    title: 'Café da manhã com a diretoria',
    category: 'Empresa',
    about: 'Perguntas de todos, respostas sem slides.',
    room: garden,
  },
  {
    hour: -2,
    title: 'Menos papel, mais massa: a embalagem nova',
    category: 'Sustentabilidade',
    about: 'Como tiramos <b>38 toneladas</b> de papelão por ano sem quebrar um só pacote.',
    room: stage,
  },
  {
    hour: -2,
    title: 'Planilhas que se atualizam sozinhas',
    category: 'Tecnologia',
    about: 'Traga o computador: você sai com a sua pronta.',
    room: studio,
    seats: 20,
  },
  {
    hour: -0.5,
    hours: 2,
    title: 'Da lavoura à mesa em 48 horas',
    category: 'Logística',
    about:
      'O caminho de um tomate, minuto a minuto: quem o colhe, quem o leva, onde ele espera, e como cortamos essa espera pela metade.',
    room: stage,
    seats: 60,
  },
  {
    hour: -0.5,
    hours: 2,
    title: 'Conversas difíceis, sem rodeios',
    category: 'Liderança',
    about: 'Ensaiamos as três conversas que todo líder adia.',
    room: studio,
    seats: 12,
  },
  {
    hour: -0.5,
    hours: 2,
    title: 'Contratos que cabem em uma página',
    category: 'Compras',
    about: 'Fornecedores e compradores reescrevem um contrato juntos.',
    room: garden,
    seats: 30,
    isForum: true,
  },
  {
    hour: 2,
    title: 'Energia do vento: o que muda na fábrica',
    category: 'Sustentabilidade',
    about: 'O parque de Osório já move duas linhas. Faltam cinco.',
    room: stage,
  },
  {
    hour: 2,
    title: 'Prova às cegas: nosso café e os outros',
    category: 'Produto',
    about: 'Seis xícaras, nenhuma marca. Vence quem acertar a torra.',
    room: garden,
    seats: 16,
  },
  {
    hour: 2,
    title: 'Entregar na hora combinada',
    category: 'Compras',
    about: 'Três transportadoras mostram como medem o próprio atraso.',
    room: studio,
    isForum: true,
  },
  {
    hour: 4,
    title: 'Prêmio Ideia do Ano',
    category: 'Empresa',
    about: 'Os cinco finalistas, cinco minutos cada.',
    room: stage,
  },
  {
    hour: 20,
    title: 'Metas que fazem sentido',
    category: 'Liderança',
    about: 'Poucas, escritas por quem vai cumpri-las.',
    room: stage,
  },
  {
    hour: 22,
    title: 'Dados para quem não gosta de dados',
    category: 'Tecnologia',
    about: 'Três perguntas bastam para desconfiar de qualquer gráfico.',
    room: studio,
    seats: 40,
  },
  {
    hour: 24,
    title: 'Encerramento e almoço de despedida',
    category: 'Empresa',
    about: 'Massa, é claro.',
    room: garden,
  },
];

/** The companies that sponsor the conference, and the people at their desks. */
export const sponsors: readonly { category: string; companyId: number; personId: number }[] = [
  { category: 'Diamante', companyId: 6, personId: 160 },
  { category: 'Diamante', companyId: 13, personId: 2 },
  { category: 'Ouro', companyId: 8, personId: 161 },
  { category: 'Ouro', companyId: 5, personId: 162 },
  { category: 'Ouro', companyId: 11, personId: 163 },
  { category: 'Prata', companyId: 9, personId: 164 },
  { category: 'Prata', companyId: 7, personId: 165 },
  { category: 'Prata', companyId: 12, personId: 166 },
];

/** The answers in the evaluation of a meeting, each with its more detailed answers. */
export const evaluationAnswers: readonly [title: string, closer: readonly string[]][] = [
  ['Excelente', ['Vamos fechar negócio', 'Já marcamos outra conversa']],
  ['Boa', ['Interessa, mas não agora', 'Preciso falar com meu gestor']],
  ['Regular', ['O assunto não era para mim', 'Faltou tempo']],
  ['Não aconteceu', []],
];
