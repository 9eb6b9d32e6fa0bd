/*
 * Builds the sandbox's example conversations from two sources: short handwritten scripts and one
 * long generated chat about shift handovers. parseChatScript turns each script into posts, working
 * from the last message back, because a script states only the age of its end.
 * createShiftReportChat computes its ages from a day count instead. Both return the same
 * structure, with the oldest post first and ages in minutes, and both take their variation from a
 * random generator with a given seed. createExampleChats is the single export and joins the two.
 */
import { createRandomGenerator } from '../../seed/random.ts';

interface SeededPost {
  authorId: number;
  /**
   * Placeholders such as "{8}" are still in this text, because parseChatScript does not replace
   * them.
   */
  text: string;
  /** The path of a file in `media/`, for a message with a file instead of a text. */
  file?: string;
  /** The age of the message when the sandbox starts. */
  minutesAgo: number;
}

interface SeededChat {
  /**
   * The order matters: unread counts for the person listed first.
   */
  memberIds: number[];
  /** Only groups have a name. */
  name?: string;
  logo?: string;
  posts: SeededPost[];
  /** The number of messages that the first member has not read. */
  unread?: number;
}

interface ChatScript extends Omit<SeededChat, 'posts'> {
  /** The age of the last message when the sandbox starts. */
  minutesAgo: number;
  /**
   * One line for each message, beginning with its author's id. "[nuvra/bolo-720.jpg]" stands for a file, "{5}" for the
   * first name of the person with the id 5. An empty line is a pause of some hours.
   */
  text: string;
}

/**
 * The position of a script in this list is also its random seed, so inserting one in the middle
 * gives those after it other seeds and may change their message ages. The list is not sorted by
 * age: the last chat ended 75 minutes ago, the one before it 4,400.
 */
const chatScripts: ChatScript[] = [
  {
    memberIds: [1, 2],
    minutesAgo: 4,
    unread: 2,
    text: `
      2 Oi, Ana! Conseguiu olhar o relatório de acessos do portal?
      1 Olhei sim. Quase metade entra pelo celular entre 6h e 7h, antes do turno da manhã.
      2 Faz sentido, é a hora do ônibus.
      1 E o que mais abrem é o cardápio 😄
      2 Então o cardápio vai para a primeira tela.
      1 Já está no quadro, entra na versão de quinta.

      2 A diretoria quer ver o aplicativo na reunião de amanhã. Você apresenta comigo?
      1 Apresento! Dez minutos?
      2 Dez minutos, três telas. Sem slides.
      1 Melhor assim. Mostro a linha do tempo, a busca de colegas e o chat.
      2 Perfeito. Reservei a sala Araucária, 9h30.

      1 Cheguei, a sala está com o projetor piscando.
      2 Pede para o suporte trocar o cabo, está na gaveta de baixo.
      1 Resolvido!
      2 Foi ótimo hoje. A Carla já perguntou quando chega para as lojas.
      2 Vamos almoçar e combinar o piloto?`,
  },
  {
    memberIds: [1, 2, 3, 8, 22, 34],
    name: 'Lançamento do aplicativo',
    logo: 'nuvra/equipe-524.jpg',
    minutesAgo: 38,
    unread: 3,
    text: `
      2 Criei o grupo para a gente acompanhar o lançamento nas lojas.
      3 Ótimo. O RH cuida do convite por e-mail e dos murais.
      22 Marketing entra com o vídeo. Uma primeira versão:
      22 [nuvra/cafe.mp4]
      1 Ficou lindo! Só faltou a legenda, muita gente vê sem som.
      22 Boa, coloco hoje.
      8 Na logística os motoristas só usam o celular. Funciona sem Wi-Fi?
      34 Funciona com dados móveis, e o que já foi aberto aparece mesmo sem rede.
      8 Aí sim.

      3 Duas dúvidas que chegaram ao RH. Preciso de e-mail para entrar?
      1 Não, basta o CPF ou a matrícula.
      3 E dá para usar no computador do refeitório?
      1 Dá, e ele sai sozinho quando ninguém mexe.
      3 Coloco no mural com essas palavras mesmo. Obrigada!

      2 Piloto na loja de Caxias começa segunda. {8}, você leva os cartazes?
      8 Levo no caminhão das 5h.
      8 [nuvra/caminhao-720.jpg]
      22 E aqui está a loja pronta 🎉
      22 [nuvra/loja-720.jpg]
      3 Que orgulho deste time.`,
  },
  {
    memberIds: [1, 3],
    minutesAgo: 190,
    text: `
      1 Carla, bom dia! Posso tirar dez dias de férias em março?
      3 Bom dia, Ana! Pode, sim. Peça pelo aplicativo até sexta, para entrar na folha de fevereiro.
      1 Pedido feito.
      3 Já vi e aprovei. Vai viajar?
      1 Vou para a serra com a família 🌲
      3 Aproveite muito! Na volta conversamos sobre a vaga de mentoria.`,
  },
  {
    memberIds: [1, 19, 27, 29, 40],
    name: 'Almoço de sexta',
    minutesAgo: 320,
    text: `
      27 Onde vamos sexta?
      19 O cardápio do refeitório está bom esta semana:
      19 [chat/cardapio.pdf]
      29 Sexta tem nhoque da nossa linha nova! Fico por aqui.
      40 Nhoque ganha de qualquer restaurante.
      1 Fechado, refeitório ao meio-dia. Quem traz a sobremesa?
      27 Minha mãe fez bolo 👇
      27 [nuvra/bolo-720.jpg]
      29 {27}, sua mãe quer trabalhar aqui?
      27 Perguntei. Ela disse que o refeitório não está preparado 😂`,
  },
  {
    memberIds: [1, 14],
    minutesAgo: 1_500,
    text: `
      14 Oi, Ana! Aqui é a {14}, da linha de massas. Trocaram o sinal do fim do turno, escuta só:
      14 [chat/sinal.wav]
      1 Muito melhor do que a sirene! 😄
      14 Né? Ninguém mais leva susto.
      14 Mas o tablet da linha não abre o checklist desde ontem.
      1 Estou vendo aqui. Ele perdeu a atualização da madrugada, reinicia para mim?
      14 Reiniciei. Voltou!
      1 Qualquer coisa me chama, fico até as 18h.`,
  },
  {
    memberIds: [1, 8],
    minutesAgo: 2_900,
    text: `
      8 Ana, o leitor da doca 3 lê o mesmo palete duas vezes.
      1 Duas vezes seguidas ou com um tempo no meio?
      8 Seguidas, uns dois segundos.
      1 Aumentei a pausa dele para cinco. Testa, por favor?
      8 Testado com trinta paletes, nenhum repetido.
      8 [nuvra/entrega.mp4]
      1 Que beleza de doca organizada 👏`,
  },
  {
    memberIds: [1, 16, 31, 36],
    name: 'Corrida Serra Clara',
    logo: 'nuvra/corrida-524.jpg',
    minutesAgo: 4_400,
    text: `
      16 Treino amanhã às 6h30 no parque, quem vem?
      31 Eu! Cinco quilômetros no ritmo da conversa.
      36 Saio do turno às 6h, chego para o café 😅
      1 Vou, mas caminhando.
      16 Caminhando também conta.
      16 [nuvra/serra-720.jpg]
      31 Com essa vista até eu corro dez.`,
  },
  {
    memberIds: [2, 3],
    minutesAgo: 75,
    text: `
      3 Bruno, preciso de duas pessoas de TI na semana de integração.
      2 A Ana e o {27}. Os dois explicam sem complicar.
      3 Fechado. Mando a agenda hoje.`,
  },
];

/** Creates a long conversation: three times a day, a shift leader reports to the next one. */
function createShiftReportChat(days: number): SeededChat {
  const { pick, number } = createRandomGenerator(31);
  // The order is the order of handover, since the next entry's leader answers each report. The
  // three leaders must also be in memberIds below.
  const shifts = [
    { name: 'manhã', leader: 14, hour: 14 },
    { name: 'tarde', leader: 12, hour: 22 },
    { name: 'noite', leader: 10, hour: 30 },
  ];
  const events = [
    'Sem paradas.',
    'Parada de 12 min para trocar o rolo da laminadora.',
    'Troca de sabor às 10h, limpeza dentro do tempo.',
    'Faltou embalagem de 500 g por 20 min, a logística já repôs.',
    'Sensor da esteira 2 limpo e calibrado.',
    'Recebemos visita da qualidade: nota 9,6.',
  ];
  const thanks = ['Obrigada, turno!', 'Show 👏', 'Anotado, sigo daqui.', 'Bom descanso, pessoal.'];
  const posts: SeededPost[] = [];
  // Counts down so that the oldest day comes first and the posts need no sorting. With 60 days and
  // three shifts of two posts each, the chat has 360 posts.
  for (let day = days; day > 0; day--) {
    for (const [i, { name, leader, hour }] of shifts.entries()) {
      // For day 1 the three shifts give 1,440 - 630 = 810, 1,440 - 990 = 450 and 1,440 - 1,350 =
      // 90 minutes. The smallest age, 90, leaves room for the reply four minutes later, at 86, so
      // no post lies in the future.
      const minutesAgo = day * 1_440 - hour * 45;
      // The Brazilian format puts a point between the thousands, so 1050 becomes "1.050".
      const boxes = (1_050 + number(300)).toLocaleString('pt-BR');
      posts.push(
        { authorId: leader, minutesAgo, text: `Turno da ${name}: ${boxes} caixas. ${pick(events)}` },
        { authorId: shifts[(i + 1) % 3].leader, minutesAgo: minutesAgo - 4, text: pick(thanks) },
      );
    }
  }
  return { name: 'Linha de massas: passagem de turno', memberIds: [1, 10, 12, 14, 2], posts };
}

/**
 * Expects a script whose text runs from the oldest to the newest message. It takes text and
 * minutesAgo out of the script, so the remaining fields pass unchanged into the chat.
 */
function parseChatScript({ text, minutesAgo, ...chat }: ChatScript, seed: number): SeededChat {
  const { number } = createRandomGenerator(seed);
  // The age of the next message to be read. It starts with the age of the last message and only
  // grows as the loop moves back in time.
  let age = minutesAgo;
  const posts = text
    .trim()
    .split('\n')
    .reverse()
    .flatMap((line): SeededPost[] => {
      // The bracket form is tried first and must fill the rest of the line: "22 [nuvra/cafe.mp4]"
      // gives author "22" and file "nuvra/cafe.mp4". In all other messages file stays undefined.
      // The leading \s* skips the indentation of the template text.
      const [, author, file, words = ''] = /^\s*(\d+) (?:\[(.+)\]|(.+))$/.exec(line) ?? [];
      if (!author) {
        // A line that does not match adds at least 900 minutes, or 15 hours, to the messages above
        // it and creates no post. This applies to empty lines, but also to a line with a missing
        // author id.
        age += 900 + number(400);
        return [];
      }
      const post = { authorId: Number(author), text: words, file, minutesAgo: age };
      // Runs after the post is built, so the gap belongs to the message before it. In the first
      // chat the last message is 4 minutes old, and the one above it is 4 + 1 + number(4).
      age += 1 + number(4);
      return [post];
    });
  // The loop collected the newest post first, so this restores the order of the script.
  return { ...chat, posts: posts.reverse() };
}

/**
 * map passes the index as the second argument, which parseChatScript uses as its seed.
 */
export const createExampleChats = (): SeededChat[] => [
  ...chatScripts.map(parseChatScript),
  createShiftReportChat(60),
];
