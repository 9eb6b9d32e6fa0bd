import type { FileTO } from '../../../src/records/records.ts';
import { DAY_MS } from '../../clock.ts';
import { createComment } from '../../comments.ts';
import type { Company } from '../../company.ts';
import type { ReadLog } from '../../read-log.ts';
import type { Person } from '../../seed/people.ts';
import { createRandomGenerator } from '../../seed/random.ts';
import type { Blog } from './blogs.ts';

interface PostSketch {
  /** Negative for posts that will be published in the future. */
  daysAgo: number;
  preTitle: string;
  title: string;
  text: string;
  image: string;
  pictures?: string[];
  files?: FileTO[];
  keywords?: string[];
  closed?: true;
  /** The percentage of people who have read the post. */
  readers?: number;
  comments?: string[];
}

interface BlogSketch {
  title: string;
  description: string;
  /** The authors of the blog. A text is the name of a department, a number is the id of a person. */
  owners: (string | number)[];
  posts: PostSketch[];
}

const createAttachment = (name: string, icon: string, url: string): FileTO => ({
  name,
  mimeTypeIcon: `/media/icons/${icon}.svg`,
  secureS3Url: url,
  url,
});

const recipes = [
  ['Nhoque de domingo', 'massa', 'Duas batatas, um punhado de farinha e paciência.'],
  ['Molho da Nona em vinte minutos', 'molhos', 'O segredo está no alho, que entra por último.'],
  ['O que fazer com a rúcula da horta', 'horta', 'Pesto, salada morna e uma torta surpreendente.'],
  ['Bolo de milho sem glúten', 'bolo', 'Feito com a farinha do Moinho Bela Vista.'],
  ['Lasanha para vinte pessoas', 'massa', 'Testada no refeitório, aprovada pelos três turnos.'],
  ['Conserva de pepino passo a passo', 'molhos', 'Dura seis meses, se sobrar.'],
  ['Sopa de abóbora para dias frios', 'horta', 'Com queijo colonial ralado na hora.'],
  ['Espaguete de madrugada', 'massa', 'A receita preferida do terceiro turno.'],
  ['Torta salgada de liquidificador', 'bolo', 'Cinco minutos de trabalho, quarenta de forno.'],
  ['Geleia de pimenta', 'molhos', 'Use luvas. É sério.'],
  ['Salada de lentilha', 'horta', 'Para levar na marmita e não enjoar.'],
  ['Panetone caseiro', 'bolo', 'Comece dois dias antes.'],
];

const sketches: BlogSketch[] = [
  {
    title: 'Café com a Diretoria',
    description:
      '<p>Toda quinzena, <b>sem apresentação e sem roteiro</b>: o que a diretoria está pensando, e o que ouviu de vocês.</p>',
    owners: [3],
    posts: [
      {
        daysAgo: 1.3,
        preTitle: 'Carta aberta',
        title: 'O que aprendi passando uma semana no terceiro turno',
        image: 'fabrica',
        pictures: ['equipe', 'fabrica', 'massa'],
        text: `<p>Cheguei às 22h de segunda com um caderno e saí na sexta com ele cheio. Três coisas que eu não sabia:</p><ol><li>O jantar das 2h é a refeição mais animada da empresa.</li><li>A linha 3 para <b>onze minutos por noite</b> à espera de embalagens.</li><li>Ninguém lê e-mail de madrugada, e ninguém deveria.</li></ol><h2>O que muda já</h2><p>O estoque de embalagens passa a ficar ao lado da linha. Quem teve a ideia foi a equipe da noite, que já a desenhava no quadro há dois anos.</p><blockquote>“Se a senhora viesse mais, a gente explicava mais.”</blockquote><p>Combinado. <span class="hashtag">#terceiroturno</span></p>`,
        keywords: ['liderança', 'qualidade'],
        files: [createAttachment('Cardápio da madrugada.pdf', 'pdf', '/media/chat/cardapio.pdf')],
        readers: 64,
        comments: [
          'Obrigado por vir! A cadeira do refeitório continua reservada.',
          'Onze minutos por noite dá quase três dias por ano.',
          'Que texto bom de ler.',
        ],
      },
      {
        daysAgo: 16,
        preTitle: 'Perguntas e respostas',
        title: 'Vocês perguntaram sobre o trabalho híbrido',
        image: 'equipe',
        text: '<p>Recebemos 214 perguntas. As dez mais votadas estão respondidas aqui, inclusive a do estacionamento.</p>',
        closed: true,
        readers: 71,
      },
      {
        daysAgo: -5,
        preTitle: 'Rascunho',
        title: 'Planos para o próximo ano',
        image: 'serra',
        text: '<p>Publicação marcada para depois da reunião de resultados.</p>',
        readers: 0,
      },
    ],
  },
  {
    title: 'Tecnologia sem mistério',
    description:
      '<p>Dicas da equipe de TI para o dia a dia, em <i>português de gente</i>. Sugestões: <a href="https://www.example.org/ti">www.example.org/ti</a>.</p>',
    owners: [1, 2],
    posts: [
      {
        daysAgo: 4,
        preTitle: 'Segurança',
        title: 'Cinco sinais de que aquele e-mail não é do banco',
        image: 'loja',
        text: '<p>Na última simulação, 9% de nós clicaram. Da próxima vez, olhe para o endereço de quem envia, para a pressa do texto e para o link antes de tocar nele.</p><table><tr><th>Mês</th><th>Cliques</th></tr><tr><td>Maio</td><td>21%</td></tr><tr><td>Agosto</td><td>9%</td></tr></table>',
        keywords: ['dados'],
        readers: 41,
        comments: ['Eu cliquei. Não clico mais.'],
      },
      {
        daysAgo: 30,
        preTitle: 'Planilhas',
        title: 'Adeus, PROCV',
        image: 'equipe',
        text: '<p>Há um jeito mais novo, mais curto e que não quebra quando alguém insere uma coluna.</p>',
        keywords: ['planilhas'],
        readers: 25,
      },
    ],
  },
  {
    title: 'Receitas da Casa',
    description: '<p>O que cozinhamos com o que fazemos.</p>',
    owners: ['Produção'],
    posts: recipes.map(([title, image, text], i) => ({
      daysAgo: 2.5 + i * 9,
      preTitle: 'Receita',
      title,
      image,
      text: `<p>${text}</p><p>Rende quatro porções. Conte nos comentários como ficou!</p>`,
      keywords: ['culinária'],
      readers: 50 - i * 4,
      comments: i % 3 ? [] : ['Fiz ontem, não sobrou nada!'],
    })),
  },
  {
    title: 'Sustentabilidade, Energia e Responsabilidade Socioambiental',
    description: '',
    owners: ['Logística'],
    posts: [
      {
        daysAgo: 9,
        preTitle: 'Transporte',
        title: 'Por que os caminhões agora saem cheios dos dois lados da serra',
        image: 'caminhao',
        text: '<p>Menos viagens vazias, 11% menos diesel.</p>',
        readers: 18,
      },
    ],
  },
  { title: 'Bastidores das Lojas', description: '<p>Em breve.</p>', owners: ['Comercial'], posts: [] },
];

/** Creates the company's blogs. All dates are relative to now. */
export function createExampleBlogs(company: Company, readings: ReadLog): Blog[] {
  const { pick, number } = createRandomGenerator(31);
  const now = Date.now();
  let postId = 0;
  const picture = (name: string): FileTO => {
    const path = `/media/nuvra/${name}-720.jpg`;
    return { name: `${name}.jpg`, mimeType: 'image/jpeg', path, secureS3Url: path };
  };
  const owner = (of: string | number): Person =>
    company.people.find(({ id }) => id === of) ??
    pick(company.people.filter(({ id, department }) => id > 3 && department === of));

  return sketches.map(({ title, description, owners, posts }, i): Blog => {
    const ownerIds = owners.map((of) => owner(of).id);
    return {
      id: i + 1,
      title,
      description,
      ownerIds,
      posts: posts.map((sketch) => {
        const id = ++postId;
        const publishDate = now - sketch.daysAgo * DAY_MS;
        for (const person of company.people)
          if (person.id !== 1 && number(100) < (sketch.readers ?? 0))
            readings.addReaderOfContent(
              'blogPost',
              id,
              person.id,
              publishDate + number(Math.max(1, sketch.daysAgo * DAY_MS)),
            );
        return {
          id,
          authorId: ownerIds[0],
          preTitle: sketch.preTitle,
          title: sketch.title,
          content: sketch.text,
          image: picture(sketch.image),
          pictures: (sketch.pictures ?? []).map(picture),
          attachments: sketch.files ?? [],
          keywords: company.findKeywordsByName(sketch.keywords),
          isOpen: !sketch.closed,
          publishDate,
          comments: (sketch.comments ?? []).map((text, place, { length }) =>
            createComment(
              pick(company.people).id,
              text,
              publishDate + ((place + 1) / (length + 1)) * sketch.daysAgo * DAY_MS,
            ),
          ),
        };
      }),
    };
  });
}
