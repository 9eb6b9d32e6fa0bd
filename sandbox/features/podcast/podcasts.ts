/*
 * Provides the example podcasts, which are written down as a text table and turned into objects
 * once, when the store is constructed. Nothing changes them afterwards. Authors are resolved to
 * ids at that point and become full author records only when a podcast is converted for the app.
 */
import type { PodcastTO } from '../../../src/pages/media/records.ts';
import { DAY_MS } from '../../clock.ts';
import type { Company } from '../../company.ts';
import { createAuthorFinder } from '../../seed/authors.ts';
import { createRandomGenerator } from '../../seed/random.ts';
import { parseTable } from '../../seed/table.ts';
import type { World } from '../../world.ts';

interface Podcast {
  id: number;
  authorId: number;
  title: string;
  /** HTML. */
  description: string;
  /** The name of a file in `media/podcast`. */
  recording: string;
  /**
   * In milliseconds, and passed to the app as this number, not as a date string.
   */
  publishDate: number;
}

/** The columns: age in days, author, title, recording, text. */
const podcastRows = parseTable(`
  1 | Produção | Segurança começa em casa | seguranca | Gás, janelas, carregadores e o celular no bolso: cinco minutos que cuidam de você no caminho para o trabalho, com a equipe de segurança de Bento Gonçalves.
  8 | carla | Conversas difíceis | lideranca | Três dicas para quem lidera e para quem não lidera: um lugar calmo, os fatos primeiro e perguntas antes de conclusões.
  15 | Produção | O segredo do molho de manjericão | receita | Direto da cozinha do refeitório, a receita que todo mundo pede. <a href="https://www.example.org/receitas/molho">Aqui está ela por escrito.</a>
  22 | Recursos Humanos | Duas irmãs e vinte potes | historia | Há cinquenta e oito anos começava a nossa história, na feira de Caxias do Sul. Quem conta são os colegas mais antigos da casa.
  29 | Comercial | O que faz um cliente voltar | vendas | A equipe da loja do centro responde.
  36 | Recursos Humanos | Ginástica em um minuto | saude | Levante, gire os ombros e respire: dá para fazer ouvindo.
  43 | Tecnologia da Informação | Não clique ainda | tecnologia | Pressa, prêmio ou ameaça: como reconhecer uma mensagem falsa, e com quem falar na dúvida.
`);

export class PodcastStore {
  private readonly company: Company;
  /** The newest podcast comes first. */
  readonly all: Podcast[];

  constructor({ company }: World) {
    this.company = company;
    // Resolves the table's second column, which contains names of people as well as departments.
    const find = createAuthorFinder(company, createRandomGenerator(7));
    // The list isn't sorted, so the rows must stay in order from newest to oldest. The ids count
    // down to match: of the seven rows, the first gets 7 and the last gets 1. A new row at the top
    // thus leaves the existing ids alone. The cells arrive as text, which is why the age needs
    // Number(). The text may contain HTML, like the link in the recipe, and goes into the
    // description as it is.
    this.all = podcastRows.map(([daysAgo, by, title, recording, text], i) => ({
      id: podcastRows.length - i,
      authorId: find(by).id,
      title,
      description: `<p><b>${title}.</b> ${text}</p>`,
      recording,
      publishDate: Date.now() - Number(daysAgo) * DAY_MS,
    }));
  }

  /**
   * The recording becomes an address here: "receita" leads to /media/podcast/receita.mp3.
   */
  toPodcastTO({ id, authorId, title, description, recording, publishDate }: Podcast): PodcastTO {
    return {
      id,
      title,
      description,
      publishDate,
      createdBy: this.company.toAuthorTO(authorId),
      audioTrack: { url: this.company.toAbsoluteUrl(`/media/podcast/${recording}.mp3`) },
    };
  }
}
