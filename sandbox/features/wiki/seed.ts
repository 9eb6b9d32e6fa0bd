/**
 * Describes the wiki's initial pages and lists them in Portuguese and English. The records hold
 * only what differs between pages, in a short form: ages in days, ids of people, names of keywords
 * and documents. The wiki's store turns them into complete pages when it is created, replaces the
 * `[[Title]]` marks with links and fills in whatever is left out. A position in the list
 * determines a page's id, and titles serve as link targets, so order and wording both matter.
 */
export interface SeedPage {
  /**
   * Must be unique among all languages, because links find their page by title alone. With two
   * equal titles, links would lead to the later page.
   */
  title: string;
  description: string;
  /** HTML. `[[Title]]` becomes a link to that page. */
  content: string;
  /**
   * Also the group within which a page can be the home page: the list has one for Portuguese and
   * one for English, but none for Spanish.
   */
  language: 'pt-BR' | 'en-US' | 'es-ES';
  /**
   * The headline picture's path. The part after the last slash becomes the file's name, such as
   * `linha.jpg`.
   */
  picture?: string;
  /**
   * Further pictures below the same page, each with its own two lines of text. They are kept apart
   * from `picture`.
   */
  slides?: { path: string; preTitle: string; title: string }[];
  /**
   * Either true or left out; the store turns a missing value into false. The same goes for
   * `locked`.
   */
  home?: true;
  /**
   * Only people who can manage the wiki may change or delete such a page.
   */
  locked?: true;
  /**
   * Names, not ids. The store looks them up among the company's keywords.
   */
  keywords?: string[];
  /** Names of documents in `document/library.ts`. */
  files?: string[];
  /**
   * Id of the person shown as the page's creator.
   */
  by: number;
  /**
   * Age of the last update in days, counted back from the creation of the store. With 38, the page
   * was updated 38 days before that.
   */
  days: number;
}

/**
 * Ids follow the order, starting at 1, so new pages belong at the end if existing addresses should
 * stay the same. The six detailed pages get the ids 1 to 6, the 18 generated ones 7 to 24 and the
 * English ones 25 and 26. The generated pages rotate through four authors and grow older by 11
 * days each: "Reserva de salas" has index 0, author 1 and an age of 15 days, while "Uniformes" has
 * index 17, author 2 (17 % 4 is 1) and 15 + 11 * 17 = 202 days.
 */
export const pages: SeedPage[] = [
  {
    title: 'Viagens a trabalho',
    description: 'Política, limites por dia, reembolso e formulário',
    content: `<p>Vai viajar pela empresa? Siga estes quatro passos.</p>
<ol><li>Combine a viagem com seu gestor.</li><li>Preencha a <b>Solicitação de Viagem</b>, abaixo, com dez dias de antecedência.</li><li>A Central de Viagens compra passagem e hotel.</li><li>Na volta, envie os comprovantes em até cinco dias úteis.</li></ol>
<h2>Limites por dia</h2>
<table border="1" width="700"><tr><th>Despesa</th><th>Capitais</th><th>Demais cidades</th></tr>
<tr><td>Refeições</td><td>R$&nbsp;110,00</td><td>R$&nbsp;90,00</td></tr>
<tr><td>Hotel</td><td>R$&nbsp;380,00</td><td>R$&nbsp;290,00</td></tr></table>
<p>Dúvidas sobre folgas depois da viagem? Veja [[Horário de trabalho e ponto]].</p>`,
    language: 'pt-BR',
    locked: true,
    keywords: ['qualidade'],
    files: ['Solicitação de Viagem.pdf', 'Política de Viagens.pdf', 'Reembolso de Despesas.xlsx'],
    by: 3,
    days: 38,
  },
  {
    title: 'Bem-vindo ao manual da Serra Clara',
    description: 'Tudo o que você precisa saber, em um só lugar',
    content: `<p>Este manual é escrito por todos nós. Encontrou algo desatualizado? Edite a página.</p>
<h2>Comece por aqui</h2>
<ul><li>[[Viagens a trabalho]]</li><li>[[Horário de trabalho e ponto]]</li><li>[[Como pedir férias]]</li><li>[[Seu computador]]</li></ul>
<h2>Para quem acabou de chegar</h2>
<p>Leia [[Sua primeira semana]] e fale com a pessoa que foi escolhida para acompanhar você.</p>
<p><a class="wikipage" href="#/wikiList">Ver todas as páginas</a></p>`,
    language: 'pt-BR',
    picture: '/media/nuvra/equipe-720.jpg',
    slides: [
      { path: '/media/nuvra/linha.jpg', preTitle: 'Bento Gonçalves', title: 'A linha de massas' },
      { path: '/media/nuvra/massa-720.jpg', preTitle: 'Matriz', title: 'O refeitório' },
    ],
    home: true,
    locked: true,
    by: 3,
    days: 9,
  },
  {
    title: 'Horário de trabalho e ponto',
    description: 'Turnos, banco de horas e o que fazer quando esquecer de bater o ponto',
    content:
      '<p>O horário administrativo vai das 8h às 17h48, com uma hora de almoço. Esqueceu o ponto? Peça o ajuste no mesmo mês.</p><p>Para períodos longos, veja [[Como pedir férias]].</p>',
    language: 'pt-BR',
    by: 12,
    days: 60,
  },
  {
    title: 'Como pedir férias',
    description: 'Prazos, divisão em períodos e aprovação',
    content:
      '<p>Peça com pelo menos 45 dias de antecedência. As férias podem ser divididas em até três períodos, um deles com 14 dias ou mais.</p>',
    language: 'pt-BR',
    by: 3,
    days: 100,
  },
  {
    title: 'Seu computador',
    description: 'Senha, acesso remoto e troca de equipamento',
    content:
      '<p>A senha vence a cada 180 dias. Para acessar de casa, instale o certificado da empresa.</p><p>Algo quebrou? Abra um chamado na Central de Serviços.</p>',
    language: 'pt-BR',
    picture: '/media/nuvra/linha.jpg',
    by: 1,
    days: 3,
  },
  {
    title: 'Sua primeira semana',
    description: 'Pessoas, lugares e combinados para começar bem',
    content: '<p>Segunda: crachá e boas-vindas. Terça: segurança do trabalho. Quarta: conheça a fábrica.</p>',
    language: 'pt-BR',
    files: ['Manual de Boas-vindas.pdf'],
    by: 2,
    days: 20,
  },
  ...[
    'Reserva de salas',
    'Ônibus fretado',
    'Plano de saúde: como usar',
    'Descarte e reciclagem',
    'Visitantes na fábrica',
    'Uso do carro da empresa',
    'Glossário da produção',
    'Assinatura de e-mail',
    'Compras até R$ 500',
    'Contatos de emergência',
    'Convênios e descontos',
    'Estágio e jovem aprendiz',
    'Guarda de documentos',
    'Home office',
    'Impressoras',
    'Marca e logotipo',
    'Refeitório',
    'Uniformes',
  ].map((title, i): SeedPage => ({
    title,
    description: 'Combinados e passo a passo',
    content: `<p>Aqui fica o que combinamos sobre “${title}”. Ajude a completar esta página.</p>`,
    language: 'pt-BR',
    by: [1, 2, 3, 12][i % 4],
    days: 15 + 11 * i,
  })),
  {
    title: 'Welcome to Serra Clara',
    description: 'The handbook for colleagues from abroad',
    content: '<p>Start with [[Travelling for work]]. Anything missing? Every page has an edit button.</p>',
    language: 'en-US',
    home: true,
    by: 2,
    days: 30,
  },
  {
    title: 'Travelling for work',
    description: 'Limits and refunds',
    content: '<p>Ask your manager first, then send the form ten days ahead.</p>',
    language: 'en-US',
    by: 2,
    days: 30,
  },
];
