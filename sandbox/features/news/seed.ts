import type { FileTO } from '../../../src/records/records.ts';
import { DAY_MS } from '../../clock.ts';
import { createComment } from '../../comments.ts';
import type { Company } from '../../company.ts';
import type { ReadLog } from '../../read-log.ts';
import { createAuthorFinder } from '../../seed/authors.ts';
import { createRandomGenerator } from '../../seed/random.ts';
import { parseTable } from '../../seed/table.ts';
import type { Article } from './articles.ts';

interface Sketch {
  /** Negative for articles that will be published in the future. */
  daysAgo: number;
  by: string;
  preTitle: string;
  title: string;
  text: string;
  headline?: string;
  pictures?: string[];
  files?: FileTO[];
  keywords?: string[];
  sponsors?: number[];
  /** The id of the only company that the article is addressed to. */
  company?: number;
  group?: string;
  expired?: true;
  /** The percentage of people who have read the article. */
  readers?: number;
  comments?: [by: string, text: string][];
}

const createArticleFile = (name: string, type: string, url = `/media/news/${name}`): FileTO => ({
  name,
  mimeTypeIcon: `/media/news/${type}.svg`,
  secureS3Url: url,
  url,
});

/** The order determines the ids of the articles. Posts and slides refer to articles by these ids. */
const sketches: Sketch[] = [
  {
    daysAgo: 1.2,
    by: 'Finanças',
    preTitle: 'Resultados',
    title: 'Serra Clara cresce 14% e abre 120 vagas',
    headline: 'fabrica',
    pictures: ['equipe', 'loja', 'molhos'],
    text: `<p>Fechamos o terceiro trimestre com a <strong>maior receita da nossa história</strong>: R$ 612 milhões, 14% acima do mesmo período do ano passado. O resultado vem das três fábricas, das lojas e, pela primeira vez, também das vendas pelo aplicativo.</p>
<h2>De onde veio o crescimento</h2>
<table border="1" cellpadding="6" style="width: 900px; border-collapse: collapse">
<thead><tr><th>Área</th><th>2025</th><th>2026</th><th>Variação</th><th>Destaque do trimestre</th></tr></thead>
<tbody>
<tr><td>Massas e molhos</td><td style="text-align: right">R$ 281 mi</td><td style="text-align: right">R$ 327 mi</td><td style="text-align: right">+16%</td><td>Linha integral</td></tr>
<tr><td>Varejo</td><td style="text-align: right">R$ 148 mi</td><td style="text-align: right">R$ 162 mi</td><td style="text-align: right">+9%</td><td>Duas lojas novas em Caxias do Sul</td></tr>
<tr><td>Logística</td><td style="text-align: right">R$ 108 mi</td><td style="text-align: right">R$ 123 mi</td><td style="text-align: right">+14%</td><td>Entregas para terceiros</td></tr>
</tbody></table>
<h2>Onde estão as vagas</h2>
<ul><li>64 na produção, em Bento Gonçalves e em Jundiaí;</li><li>38 nas lojas;</li><li>18 em logística e tecnologia.</li></ul>
<p>Quem já é da casa tem prioridade até o dia 30. Fale com a sua liderança ou com <span class="directory-mention 3">Carla Mendes</span>.</p>
<blockquote>“Crescer assim só foi possível porque cada pessoa daqui cuidou do seu pedaço como se fosse o todo.”</blockquote>
<p><span class="hashtag">#serraclara</span> <span class="hashtag">#resultados</span></p>`,
    keywords: ['liderança', 'negociação'],
    sponsors: [1, 3],
    readers: 46,
    comments: [
      ['Produção', 'Orgulho de fazer parte! 👏'],
      ['Comercial', 'As vagas das lojas já estão no portal?'],
      ['carla', 'Estão, sim. Seguem abertas até o dia 30 para quem já é da casa.'],
      ['Logística', 'Que venham os próximos 14%.'],
    ],
  },
  {
    daysAgo: 3,
    by: 'Finanças',
    preTitle: 'Viagens',
    title: 'O que muda na política de viagens',
    headline: 'caminhao',
    text: `<p>As novas regras valem <b>a partir de 1º de janeiro</b>, para todas as unidades.</p>
<ol><li><b>Diárias reajustadas.</b> O valor passa a depender da cidade; a tabela está nos anexos.</li><li><b>Reembolso pelo celular.</b> Fotografe o recibo, e o dinheiro chega em até cinco dias úteis.</li><li><b>Passagens com dez dias de antecedência.</b> Exceções são aprovadas pela diretoria da área.</li></ol>
<p>Dúvidas frequentes estão na <a class="wikipage" href="/#/wiki/1/detalhe">página de viagens da wiki</a>. O simulador fica em <a href="https://www.example.org/viagens/simulador-de-diarias-e-adiantamentos?origem=aplicativo&unidade=todas">https://www.example.org/viagens/simulador-de-diarias-e-adiantamentos?origem=aplicativo&amp;unidade=todas</a>.</p>`,
    files: [
      createArticleFile('politica-de-viagens.pdf', 'pdf'),
      createArticleFile('diarias.csv', 'xls'),
      createArticleFile('Como fotografar um recibo.jpg', 'jpg', '/media/nuvra/loja-720.jpg'),
    ],
    readers: 61,
    comments: [['ana', 'O reembolso pelo celular já estava fazendo falta!']],
  },
  {
    daysAgo: 2,
    by: 'Recursos Humanos',
    preTitle: 'Gente',
    title: 'Festa de fim de ano: confirme a sua presença até sexta',
    headline: 'bolo',
    pictures: ['serra', 'equipe'],
    text: `<div style="font-family: Calibri; font-size: 11pt"><p>Este ano a festa volta para a serra! Será no sábado, dia 19, das 12h às 18h, no parque ao lado da matriz. Famílias são bem-vindas.</p><p>Ônibus saem de todas as unidades às 10h30. Para reservar o seu lugar, <u>confirme até sexta</u> com o RH.</p><p><img src="/media/nuvra/serra-720.jpg" width="1400" height="1050" alt="O parque, visto da matriz"></p><p>Traga um quilo de alimento: tudo vai para a campanha do Instituto Serra Clara.</p></div>`,
    keywords: ['culinária'],
    sponsors: [12, 14],
    readers: 72,
    comments: [
      ['Atendimento', 'Pode levar cachorro? 🐶'],
      ['Recursos Humanos', 'Pode, na coleira!'],
    ],
  },
  {
    daysAgo: 5,
    by: 'Recursos Humanos',
    preTitle: 'Bem-estar',
    title: 'Inscrições abertas para a corrida da serra',
    headline: 'corrida',
    text: `<p>São três percursos: <b>3 km</b> para caminhar em família, <b>5 km</b> e <b>10 km</b>. A inscrição é gratuita para quem trabalha aqui, e cada pessoa pode levar um acompanhante.</p><p>Os treinos começam na terça, às 18h, com saída da portaria 2.</p>`,
    keywords: ['corrida'],
    readers: 38,
  },
  {
    daysAgo: 0.2,
    by: 'Comercial',
    preTitle: 'Produtos',
    title: 'Nova linha de massas integrais chega às lojas',
    headline: 'massa',
    pictures: ['molhos', 'horta', 'loja'],
    text: `<p>Depois de dois anos de testes, a linha integral está pronta: <i>penne</i>, <i>fusilli</i> e espaguete, feitos com a farinha do Moinho Bela Vista.</p><p>Quem trabalha aqui recebe um pacote de cada na próxima cesta. Conte nos comentários qual foi o preferido da casa!</p>`,
    keywords: ['culinária', 'qualidade'],
    sponsors: [4],
    readers: 9,
    comments: [['Produção', 'O fusilli ficou sensacional.']],
  },
  {
    daysAgo: 0.6,
    by: 'Logística',
    preTitle: 'Serra Clara Logística',
    title: 'Novo armazém em Cajamar: veja quem vai para onde',
    headline: 'caminhao',
    company: 2,
    text: '<p>A mudança começa no dia 4. A escala de cada equipe está com as lideranças.</p>',
    readers: 30,
  },
  {
    daysAgo: -3,
    by: 'Recursos Humanos',
    preTitle: 'Benefícios',
    title: 'Plano odontológico passa a cobrir aparelhos',
    text: '<p>Vale para titulares e dependentes, sem carência para quem já está no plano.</p>',
    readers: 0,
  },
  {
    daysAgo: 40,
    by: 'Recursos Humanos',
    preTitle: 'Campanha',
    title: 'Vacinação contra a gripe: última semana',
    expired: true,
    text: '<p>A vacina está disponível no ambulatório da sua unidade.</p>',
    readers: 80,
  },
  {
    daysAgo: 4,
    by: 'Produção',
    preTitle: 'Segurança',
    title: 'Duzentos dias sem acidentes em Bento Gonçalves',
    headline: 'equipe',
    group: 'Todos pela Segurança',
    text: '<p>O recorde anterior era de 164 dias. Na quinta tem café da manhã para os três turnos.</p>',
    readers: 55,
    comments: [['carla', 'Parabéns a todos os turnos!']],
  },
  {
    daysAgo: 12,
    by: 'Tecnologia da Informação',
    preTitle: 'Sistemas',
    title: 'Sistemas fora do ar no domingo, das 2h às 6h',
    text: `<p>O ponto eletrônico continua funcionando e guarda os registros.</p><pre>https://status.example.org/manutencoes/2026/servidores-de-arquivos-e-de-autenticacao/janela-de-domingo</pre>`,
    readers: 33,
  },
];

/** Older articles. The columns: pre-title, title, picture, text. */
const archiveRows = parseTable(`
  Sustentabilidade | Horta da matriz já abastece o refeitório | horta | Alface, rúcula e temperos vêm agora de cem metros de distância.
  Lojas | Loja do centro reabre depois da reforma | loja | São quatro caixas a mais e uma padaria com forno próprio.
  Qualidade | Molho de manjericão ganha prêmio nacional | molhos | O júri provou 32 marcas às cegas.
  Gente | Conheça os novos aprendizes | equipe | Vinte e oito jovens começaram nesta segunda em todas as unidades.
  Energia | Fábricas usam 80% de energia do vento | serra | O parque da Vento Claro entrou em operação plena.
  Treinamento | Academia de liderança abre a terceira turma | equipe | As inscrições vão até o fim do mês.
  Logística | Caminhões ganham câmeras de ponto cego | caminhao | A frota inteira estará equipada até março.
  Comunidade | Instituto entrega bolsas a 60 estudantes | horta | Os filhos de colegas ficaram com 22 delas.
  Produção | Linha 3 volta com 20% mais capacidade | fabrica | E com muito menos barulho.
  Refeitório | Cardápio novo, escolhido por vocês | massa | Mais de mil pessoas votaram.
  Saúde | Ginástica laboral chega aos escritórios | corrida | São dez minutos, às 10h e às 15h.
  História | Cinquenta e oito anos da primeira receita | molhos | Duas irmãs, uma cozinha e o molho que ainda usamos.
  Varejo | Aplicativo das lojas passa de 100 mil clientes | loja | Um em cada quatro pedidos já vem por ele.
  Gente | Programa de indicação paga o dobro até abril | equipe | Vale para as vagas de produção e de tecnologia.
`);

/** Creates the company's news. All dates are relative to now. */
export function createExampleArticles(company: Company, readings: ReadLog): Article[] {
  const chance = createRandomGenerator(23);
  const { number } = chance;
  const find = createAuthorFinder(company, chance);
  const now = Date.now();
  const picture = (name: string): FileTO => ({
    name: `${name}.jpg`,
    mimeType: 'image/jpeg',
    path: `/media/nuvra/${name}-720.jpg`,
  });

  const older = archiveRows.map(([preTitle, title, headline, text], i): Sketch => ({
    daysAgo: 15 + i * 6,
    by: 'Recursos Humanos',
    preTitle,
    title,
    headline,
    text: `<p>${text}</p>`,
    readers: 90 - i * 3,
  }));

  return [...sketches, ...older].map((sketch, i): Article => {
    const id = i + 1;
    const publishDate = now - sketch.daysAgo * DAY_MS;
    const group = company.findGroupByName(sketch.group);
    const target = company.companies.find((target) => target.id === sketch.company);
    const addressed = company.people.filter(
      (person) =>
        person.active &&
        (!group || group.memberIds.has(person.id)) &&
        (!target || person.companyId === target.id),
    );
    for (const person of addressed) {
      // The demo employee has read most of the older articles.
      const hasRead =
        person.id === 1 ? sketch.daysAgo > 10 && i % 4 > 0 : number(100) < (sketch.readers ?? 0);
      // Most people read an article in its first days.
      const delay = (number(1_000) / 1_000) ** 3;
      if (hasRead)
        readings.addReaderOfContent(
          'news',
          id,
          person.id,
          publishDate + delay * Math.min(20, sketch.daysAgo) * DAY_MS,
        );
    }
    return {
      id,
      authorId: find(sketch.by, company.people).id,
      preTitle: sketch.preTitle,
      title: sketch.title,
      description: sketch.text,
      headline: sketch.headline ? picture(sketch.headline) : undefined,
      pictures: (sketch.pictures ?? []).map(picture),
      files: sketch.files ?? [],
      keywords: company.findKeywordsByName(sketch.keywords),
      sponsors: sketch.sponsors ?? [],
      audience: target ? [{ id: target.id, type: 'COMPANY', stringType: 'Empresa', title: target.name }] : [],
      groupId: group?.id,
      publishDate,
      expireDate: sketch.expired && now - 10 * DAY_MS,
      sendPush: true,
      comments: (sketch.comments ?? []).map(([author, text], place, { length }) =>
        createComment(
          find(author, addressed).id,
          text,
          publishDate + ((place + 1) / (length + 1)) * sketch.daysAgo * DAY_MS,
        ),
      ),
    };
  });
}
