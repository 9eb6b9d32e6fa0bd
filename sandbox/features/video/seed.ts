/*
 * Turns a fixed list of sketches into complete video records and, along the way, records who has
 * watched them. Ages in days become timestamps counted back from the moment of the call, names
 * become person and keyword records, and a clip name becomes a media address with a duration. The
 * records are returned, whereas the views go straight into the read log that the caller passes in,
 * so that log must exist first. Views and comments are placed between a video's creation and now,
 * which keeps the timeline plausible however old the video is.
 */
import { DAY_MS } from '../../clock.ts';
import { createComment } from '../../comments.ts';
import type { Company } from '../../company.ts';
import type { ReadLog } from '../../read-log.ts';
import { createAuthorFinder } from '../../seed/authors.ts';
import { createRandomGenerator } from '../../seed/random.ts';
import type { Video } from './videos.ts';

interface Sketch {
  /**
   * Fractions are allowed: 0.3 puts the creation about seven hours before the start.
   */
  daysAgo: number;
  /**
   * Resolved by the same finder as the names in `comments`, so both accept the same kinds of
   * names.
   */
  by: string;
  preTitle: string;
  title: string;
  description: string;
  /** The name of a video file. Without it, the video looks as if its upload had failed. */
  clip?: keyof typeof clips;
  /**
   * The middle part of a picture's address: `horta` becomes `/media/nuvra/horta-720.jpg`. It is
   * used only together with `clip`.
   */
  poster?: string;
  /**
   * A threshold out of 100 for each eligible person, not a number of views. With 44, a person
   * counts as a viewer if the draw is below 44. Person 1 follows a separate rule.
   */
  views: number;
  keywords?: string[];
  references?: string[];
  sponsors?: number[];
  /**
   * Id of the one company that may see the video. Without it, the video is public.
   */
  company?: number;
  /**
   * Oldest first, because the position in the list determines the time of each comment.
   */
  comments?: [by: string, text: string][];
}

/**
 * `as const` keeps the keys and the pairs of address and duration exact, so a sketch that names an
 * unknown clip fails type checking.
 */
const clips = {
  molho: ['/media/video/molho.mp4', '0:21'],
  fabrica: ['/media/video/fabrica.mp4', '0:21'],
  corrida: ['/media/video/corrida.mp4', '0:21'],
  lojas: ['/media/video/lojas.mp4', '0:14'],
  linha: ['/media/nuvra/linha.mp4', '0:06'],
  entrega: ['/media/nuvra/entrega.mp4', '0:06'],
  cafe: ['/media/nuvra/cafe.mp4', '0:06'],
} as const;

/** The order determines the ids. Other features refer to the first two videos. */
const sketches: Sketch[] = [
  {
    daysAgo: 2,
    by: 'Produção',
    preTitle: 'Nossos produtos',
    title: 'Da lavoura ao pote: como nasce o nosso molho',
    description:
      '<p>São <b>quatro dias</b> entre a colheita e a prateleira. Acompanhe os tomates da horta de Flores da Cunha até a cozinha de quem compra.</p><p>Participaram as equipes do campo, da fábrica e da qualidade.</p>',
    clip: 'molho',
    poster: 'horta',
    views: 44,
    keywords: ['culinária', 'qualidade'],
    references: ['Receitas da casa', 'Manual de boas práticas'],
    sponsors: [4, 12],
    comments: [
      ['Produção', 'Minha mãe viu e ligou para a família inteira ❤️'],
      ['Comercial', 'Posso mostrar aos clientes?'],
      ['carla', 'Pode! A versão pública está com o marketing.'],
      ['Logística', 'Faltou a parte do caminhão 😄'],
    ],
  },
  {
    daysAgo: 5,
    by: 'bruno',
    preTitle: 'Conheça a casa',
    title: 'Por dentro da fábrica de Bento Gonçalves',
    description:
      '<p>Um passeio pelas três linhas, com quem trabalha nelas. Para visitar de verdade, <a href="https://www.example.org/visitas">reserve um horário</a>.</p>',
    clip: 'fabrica',
    poster: 'fabrica',
    views: 61,
    keywords: ['qualidade', 'segurança do trabalho'],
    comments: [['ana', 'Quero ir na próxima visita!']],
  },
  {
    daysAgo: 0.3,
    by: 'Recursos Humanos',
    preTitle: 'Bem-estar',
    title: 'Corrida da serra: reveja os melhores momentos e comece a treinar para a próxima',
    description: '<p>Foram 184 participantes, três percursos e muita subida.</p>',
    clip: 'corrida',
    poster: 'corrida',
    views: 12,
    keywords: ['corrida'],
  },
  {
    daysAgo: 0.1,
    by: 'bruno',
    preTitle: 'Varejo',
    title: 'Treinamento: a nova vitrine em cinco passos',
    description: 'O vídeo completo tem doze minutos.',
    views: 0,
  },
  {
    daysAgo: 9,
    by: 'Comercial',
    preTitle: 'Lojas',
    title: 'São Pelegrino: da obra à inauguração',
    description: '<p>Sessenta dias em poucos segundos.</p>',
    clip: 'lojas',
    poster: 'loja',
    views: 52,
    comments: [['Logística', 'Essas prateleiras fui eu que levei!']],
  },
  {
    daysAgo: 12,
    by: 'Logística',
    preTitle: 'Serra Clara Logística',
    title: 'Conheça o novo armazém',
    description: '<p>Entrada, docas e refeitório: onde fica o quê.</p>',
    clip: 'entrega',
    poster: 'caminhao',
    views: 30,
    company: 2,
  },
  {
    daysAgo: 16,
    by: 'Produção',
    preTitle: 'Produção',
    title: 'A linha 3 está de volta',
    description: '<p>Mais capacidade e menos barulho.</p>',
    clip: 'linha',
    poster: 'molhos',
    views: 70,
  },
  ...(
    [
      ['Gente', 'Boas-vindas aos novos colegas', 'fabrica', 'equipe'],
      ['Receitas', 'Talharim ao molho de manjericão', 'molho', 'massa'],
      ['Datas', 'O bolo de 58 anos', 'cafe', 'bolo'],
      ['Estrada', 'Um dia com a nossa entrega', 'entrega', 'caminhao'],
      ['Energia', 'O vento que move as fábricas', 'corrida', 'serra'],
      ['Comunidade', 'A horta que virou escola', 'molho', 'horta'],
      ['Copa', 'O café do terceiro andar', 'cafe', 'equipe'],
      ['Segurança', 'Duzentos dias sem acidentes', 'linha', 'fabrica'],
    ] as const
  ).map(([preTitle, title, clip, poster], i): Sketch => ({
    daysAgo: 22 + i * 8,
    by: 'Recursos Humanos',
    preTitle,
    title,
    clip,
    poster,
    description: '<p>Do arquivo de vídeos da Serra Clara.</p>',
    views: 80 - i * 5,
  })),
];

/**
 * Has a side effect: besides returning the videos, it adds their readers to `readings`. Calling it
 * again with the same log would add readers again.
 */
export function createExampleVideos(company: Company, readings: ReadLog): Video[] {
  // One generator serves all videos and is also handed to the author finder. Adding a sketch, a
  // person or a draw therefore shifts the values that later steps receive.
  const chance = createRandomGenerator(41);
  const find = createAuthorFinder(company, chance);
  const now = Date.now();
  return sketches.map((sketch, i): Video => {
    const { daysAgo, preTitle, title, description, views, references } = sketch;
    const id = i + 1;
    const createdOn = now - daysAgo * DAY_MS;
    // A sketch without `company` matches no id, so `target` stays undefined. That one value then
    // decides who can be a reader, whether the video is public and what its audience is.
    const target = company.companies.find(({ id }) => id === sketch.company);
    for (const person of company.people) {
      // People who are inactive, or outside the target company, must not show up as readers of a
      // video.
      if (!person.active || (target && person.companyId !== target.id)) continue;
      // Person 1 gets a predictable mix of seen and unseen videos instead of a draw. The video at
      // index 5 is 12 days old and 5 % 3 is 2, so it is seen; the one at index 6 is older, but 6 %
      // 3 is 0, so it stays unseen.
      const hasSeen = person.id === 1 ? daysAgo > 10 && i % 3 > 0 : chance.number(100) < views;
      // Cubing moves most views close to the publication: a draw of 500 gives 0.5 ** 3 = 0.125,
      // which is two days after the creation of a video that is 16 days old.
      const delay = (chance.number(1_000) / 1_000) ** 3;
      if (hasSeen) readings.addReaderOfContent('video', id, person.id, createdOn + delay * daysAgo * DAY_MS);
    }
    // Without a clip, both values are undefined, and the record below gets no `clip` either.
    const [url, duration] = sketch.clip ? clips[sketch.clip] : [];
    // Comments are spread evenly with a gap at both ends. Four comments on a video from two days
    // ago get 1/5 to 4/5 of that time, so they appear 0.4, 0.8, 1.2 and 1.6 days after it, never
    // in the future.
    return {
      id,
      authorId: find(sketch.by).id,
      preTitle,
      title,
      description,
      clip: url && { url, duration, poster: `/media/nuvra/${sketch.poster}-720.jpg` },
      keywords: company.findKeywordsByName(sketch.keywords),
      references: references?.map((title) => ({ title })),
      sponsors: sketch.sponsors ?? [],
      isPublic: !target,
      sendPush: true,
      audience: target ? [{ id: target.id, type: 'COMPANY', stringType: 'Empresa', title: target.name }] : [],
      createdOn,
      comments: (sketch.comments ?? []).map(([author, text], place, { length }) =>
        createComment(find(author).id, text, createdOn + ((place + 1) / (length + 1)) * daysAgo * DAY_MS),
      ),
    };
  });
}
