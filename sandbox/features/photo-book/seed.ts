/*
 * Builds the example albums from a list of short sketches. For each sketch it decides who has
 * already opened the album, enters these readings in the given log, generates the pictures and
 * adds a few comments to one album. Dates are relative to the start of the sandbox, so the albums
 * keep their ages whenever it runs. Besides returning the albums, the function therefore changes
 * the ReadLog, and a second call with the same log would enter the readings again.
 */
import { DAY_MS } from '../../clock.ts';
import { createComment } from '../../comments.ts';
import type { Company } from '../../company.ts';
import type { ReadLog } from '../../read-log.ts';
import { createAuthorFinder } from '../../seed/authors.ts';
import { createRandomGenerator } from '../../seed/random.ts';
import type { Album, Picture } from './albums.ts';

/**
 * The names are parts of file names, so a new subject needs its own picture files. "as const" lets
 * the compiler reject a sketch with an unknown subject.
 */
const subjects = [
  'bolo',
  'equipe',
  'serra',
  'massa',
  'corrida',
  'loja',
  'horta',
  'molhos',
  'caminhao',
  'fabrica',
] as const;
type Subject = (typeof subjects)[number];

interface Sketch {
  /**
   * Fractions are allowed: 0.2 is 4.8 hours ago.
   */
  daysAgo: number;
  /**
   * A name for the author finder: either a person, such as "bruno", or a department.
   */
  by: string;
  location: string;
  title: string;
  description?: string;
  count: number;
  /** The subjects of the pictures. Without them, the album contains all subjects. */
  of?: readonly Subject[];
}

/**
 * The position decides the album's id, starting with 1, and also which albums person 1 has seen.
 * Insert new sketches at the end to keep both.
 */
const sketches: Sketch[] = [
  {
    daysAgo: 1,
    by: 'Recursos Humanos',
    location: 'Parque da Serra, Caxias do Sul',
    title: 'Festa de 58 anos: todas as fotos',
    description:
      'As fotos de quem estava lá, na ordem em que foram tiradas.\nQuer a sua em tamanho original? Fale com o RH.',
    count: 500,
  },
  {
    daysAgo: 3,
    by: 'bruno',
    location: 'Matriz',
    title: 'Festa junina',
    description: 'Quadrilha, quentão e muita bandeirinha.',
    count: 9,
    of: ['bolo', 'equipe', 'massa'],
  },
  {
    daysAgo: 0.2,
    by: 'bruno',
    location: 'Loja São Pelegrino',
    title: 'Inauguração da loja',
    description: 'As fotos chegam ao longo do dia.',
    count: 0,
  },
  {
    daysAgo: 8,
    by: 'Recursos Humanos',
    location: 'Bento Gonçalves',
    title: 'Corrida da serra: largada, subida e chegada de todos os 184 participantes',
    count: 64,
    of: ['corrida', 'serra'],
  },
  {
    daysAgo: 14,
    by: 'Produção',
    location: 'Flores da Cunha',
    title: 'Primeira colheita',
    count: 6,
    of: ['horta', 'molhos'],
  },
  { daysAgo: 20, by: 'Logística', location: 'Cajamar', title: 'O novo armazém', count: 3, of: ['caminhao'] },
  ...(
    [
      ['Matriz', 'Café com a diretoria', 8, 'equipe'],
      ['Caxias do Sul', 'Vitrines de verão', 12, 'loja'],
      ['Jundiaí', 'Visita dos aprendizes', 17, 'fabrica'],
      ['Cozinha-escola', 'Oficina de massas', 22, 'massa'],
      ['Matriz', 'Boas-vindas de março', 5, 'equipe'],
      ['Instituto Serra Clara', 'Horta comunitária', 31, 'horta'],
      ['Porto Alegre', 'Feira de alimentos', 40, 'molhos'],
    ] as const
  ).map(([location, title, count, subject], i): Sketch => ({
    daysAgo: 30 + i * 11,
    by: 'Comercial',
    location,
    title,
    count,
    of: [subject],
  })),
];

/**
 * Many example pictures use the same file. The id at the end makes their addresses different, so that browsers load
 * every picture separately, as in a real album.
 */
function getExamplePictureUrls(
  subject: Subject,
  viewNumber: number,
  id: number,
): Pick<Picture, 'small' | 'large'> {
  // The first view has its large version in another folder. For "bolo", view 2 and id 7, the
  // addresses are /media/photo-book/bolo-2-small.jpg?7 and /media/photo-book/bolo-2.jpg?7.
  const large =
    viewNumber > 1 ? `/media/photo-book/${subject}-${viewNumber}.jpg` : `/media/nuvra/${subject}-720.jpg`;
  return { small: `/media/photo-book/${subject}-${viewNumber}-small.jpg?${id}`, large: `${large}?${id}` };
}

export function createExampleAlbums(company: Company, readings: ReadLog): Album[] {
  const chance = createRandomGenerator(58);
  // The author finder shares the generator with the readings and pictures, so an additional draw
  // in one place can change the results after it.
  const find = createAuthorFinder(company, chance);
  const now = Date.now();
  // Counts on across all albums, which makes picture ids unique in the whole store. AlbumStore
  // relies on this and on the missing gaps.
  let pictureId = 0;
  return sketches.map((sketch, i): Album => {
    const { daysAgo, title, location, description = '', count, of = subjects } = sketch;
    const id = i + 1;
    const createdOn = now - daysAgo * DAY_MS;
    for (const person of company.people) {
      // Person 1 follows a fixed rule and has seen none of the albums from the last ten days, so
      // the three younger than a week count as new. For the others, the chance falls with age: 60
      // percent after 20 days, 22 percent after 96.
      const hasSeen = person.id === 1 ? daysAgo > 10 && i % 4 > 0 : chance.number(100) < 70 - daysAgo / 2;
      if (person.active && hasSeen)
        readings.addReaderOfContent(
          'PhotoBook',
          id,
          person.id,
          createdOn + (chance.number(100) / 100) ** 2 * daysAgo * DAY_MS,
        );
    }
    const pictures = Array.from({ length: count }, (): Picture => {
      pictureId++;
      return {
        id: pictureId,
        ...getExamplePictureUrls(chance.pick(of), 1 + chance.number(3), pictureId),
        comments: [],
      };
    });
    // The comments depend on this exact title and on at least five pictures. They are dated one
    // and two days after the album, which is in the past only because the album is three days old.
    if (title === 'Festa junina') {
      pictures[1].comments = [
        createComment(find('ana').id, 'Essa vai para o mural! 😍', createdOn + DAY_MS),
        createComment(find('Produção').id, 'Quem é o de chapéu?', createdOn + 2 * DAY_MS),
      ];
      pictures[4].comments = [
        createComment(find('carla').id, 'Parabéns a quem organizou.', createdOn + DAY_MS),
      ];
    }
    return { id, authorId: find(sketch.by).id, title, location, description, createdOn, pictures };
  });
}
