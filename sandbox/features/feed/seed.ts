import type { NuvraLinkTO } from '../../../src/pages/feed/records.ts';
import { HOUR_MS } from '../../clock.ts';
import { createComment } from '../../comments.ts';
import type { Company } from '../../company.ts';
import { createAuthorFinder } from '../../seed/authors.ts';
import { createRandomGenerator } from '../../seed/random.ts';
import { parseTable } from '../../seed/table.ts';
import type { Post } from './posts.ts';

interface ExamplePost {
  by: string;
  hoursAgo: number;
  text: string;
  likes?: number;
  comments?: [by: string, text: string][];
  photo?: string;
  video?: string;
  link?: NuvraLinkTO;
  group?: string;
  originalLanguage?: string;
}

/** The columns: age in hours, author, likes, photo or video, group, text. Indented lines are comments. */
const postRows = `
  0.4 | Recursos Humanos | 48 | serra.jpg | | Bom dia, pessoal! ☀️ Assim amanheceu a serra, vista do estacionamento da matriz. Que seja uma ótima semana para todos nós. #bomdia #serraclara
    Comercial: Que vista! Saudade daí.
    bruno: Vale acordar cedo 😄
  1.6 | Produção | 73 | linha.mp4 | | A linha 3 de molhos está de cara nova! Depois de quatro semanas de reforma, voltamos com 20% mais capacidade e muito menos barulho. Parabéns à equipe da manutenção! 👏
    Produção: Orgulho desse time!
    carla: Parabéns a todos os envolvidos. Vou aí conhecer na quinta.
    Logística: O armazém já se prepara para os 20% a mais 💪
  7 | ana | 64 | bolo.jpg | | Hoje a copa do 2º andar está em festa: parabéns, @bruno.lima! 🎂 Tem bolo até as 16h (ou até acabar).
    bruno: Obrigado, gente! Vocês são demais ❤️
    Finanças: Acabou às 15h10. Fica o registro.
    ana: Eu avisei 😂
  9 | Comercial | 1 | | | Alguém tem o contato da gráfica que fez os folders da última feira? Preciso para amanhã.
    Comercial: Te mandei no chat!
  20 | Produção | 156 | fabrica.jpg | Todos pela Segurança | 200 dias sem acidentes na fábrica de Bento Gonçalves! 🦺 Obrigado a quem confere, pergunta e para a máquina quando precisa. #segurança
    bruno: Rumo aos 365!
  26 | Tecnologia | 7 | | | Manutenção programada: o sistema de pedidos fica fora do ar no sábado, das 22h às 2h. Quem precisar emitir notas nesse horário, fale antes com o suporte.
  29 | Logística | 87 | entrega.mp4 | | Um dia na estrada com a nossa entrega, em poucos segundos. Respeito a quem leva nossos produtos até a mesa das pessoas! 🚚
    Logística: Essa curva eu conheço bem!
  34 | Recursos Humanos | 91 | equipe.jpg | | Bem-vindos aos 11 colegas que começaram hoje! Passem na sala 204 para dizer oi.
    Tecnologia: Sejam muito bem-vindos!
    Comercial: Bem-vindos 🎉
  44 | Tecnologia | 12 | | Café com Tecnologia | O café desta quinta é sobre planilhas que viraram monstros. Tragam as suas: vamos domar uma ao vivo.
    bruno: Tenho uma com 43 abas. Posso levar?
  48 | Produção | 58 | horta.jpg | | Primeira colheita da horta! Os tomates vão para a cozinha do refeitório amanhã 🍅🌱
  53 | Comercial | 134 | loja.jpg | | Inauguramos a loja do bairro São Pelegrino. Obrigado a todos que ajudaram a montar as prateleiras até tarde da noite!
    Logística: Linda! Amanhã passo aí.
  58 | Finanças | 4 | | | Lembrete: as notas de despesas de novembro só entram no próximo pagamento se chegarem até sexta-feira.
  80 | Produção | 142 | massa.jpg | | Talharim com o nosso molho novo de manjericão. Testado e aprovado pelo time da qualidade (várias vezes). Receita nos comentários! #receitas
    Produção: Alho no azeite, um pote de molho, 200 ml da água do macarrão, manjericão fresco no final. Não falha.
    ana: Fiz ontem e a família aprovou!
  99 | Recursos Humanos | 120 | corrida.jpg | | A corrida da empresa foi um sucesso: 184 participantes e nenhum joelho perdido 🏃‍♀️🏃
    Finanças: O meu quase ficou no quilômetro 4.
  102 | bruno | 6 | | Projeto Novo ERP | Ata da semana: cadastro de materiais concluído, testes fiscais começam na segunda. Riscos e pendências estão na pasta do projeto.
  120 | Comercial | 15 | | | Os vídeos do treinamento de vendas já estão no ar: https://www.example.com/treinamento/vendas
  126 | Finanças | 66 | cafe.mp4 | | Café fresquinho na copa do 3º andar ☕
    Tecnologia: Descendo! Quer dizer, subindo!
  133 | Logística | 3 | | Caronas Caxias – Bento | Saio da matriz às 17h30 na quinta e tenho dois lugares até Bento. Quem vem?
    ana: Eu! Te espero na portaria.
  140 | Logística | 2 | | | Perdi um guarda-chuva azul no ônibus da empresa, linha do centro. Alguém viu?
    Logística: Está na portaria do CD.
  165 | carla | 101 | equipe.jpg | | Os números do trimestre mostram: quem cuida das pessoas cuida do resultado. A rotatividade caiu pela metade. Obrigada a cada gestor que parou para ouvir.
  190 | Produção | 132 | fabrica.jpg | | Visita da escola municipal à fábrica. A pergunta do dia: "quantos macarrões vocês fazem por segundo?" (São uns 900.)
    Produção: Alguém contou mesmo?
  210 | Tecnologia | 79 | | | Cuidado com e-mails que pedem a sua senha "para liberar o vale-alimentação". São falsos! Na dúvida, encaminhem ao suporte. #segurança
    Finanças: Recebi um hoje. Obrigada pelo aviso!
  236 | Recursos Humanos | 55 | | | Ponto de coleta de brinquedos na recepção de todas as unidades, até o dia 20. 🧸
  262 | Logística | 84 | caminhao.jpg | | Fim de tarde na BR-116, depois da última entrega.
  330 | Produção | 47 | molhos.jpg | | Prateleira de degustação renovada no refeitório. Votem no sabor favorito até sexta!
    ana: Manjericão, sempre.
    Comercial: Time pimenta aqui 🌶️
  380 | ana | 38 | | | Dica: no aplicativo, dá para deixar os módulos que você mais usa no rodapé. Facilita muito!
    Recursos Humanos: Não sabia! Obrigada, Ana.
  450 | bruno | 93 | | | A equipe de infraestrutura trocou 12 km de cabos em um fim de semana e ninguém percebeu nada na segunda. Esse é o melhor elogio.
`;

/** Posts with a link, several paragraphs or another language. */
const longPosts: ExamplePost[] = [
  {
    by: 'carla',
    hoursAgo: 3,
    text: `Pessoal, a pesquisa de clima começa hoje e fica aberta até o dia 30.

São 24 perguntas, leva uns dez minutos e é totalmente anônima: ninguém, nem a diretoria, vê respostas individuais. No ano passado, foi por causa das respostas de vocês que mudamos três coisas: o horário flexível chegou às fábricas, o refeitório de Bento Gonçalves foi ampliado e o plano odontológico passou a cobrir os dependentes.

Os gestores devem reservar um tempo na agenda das equipes para quem trabalha nas linhas poder responder com calma, nos totens do refeitório ou pelo celular. Dúvidas? Falem com @ana.souza ou com o RH da sua unidade. Contamos com a participação de todos! #clima2026`,
    likes: 112,
    comments: [
      ['Produção', 'Dá para responder no totem sem o crachá?'],
      ['carla', 'Dá, sim! Basta escolher a sua unidade.'],
    ],
  },
  {
    by: 'Logística',
    hoursAgo: 5,
    text: 'Nova política de viagens: leiam antes de pedir o próximo adiantamento.',
    link: {
      internal: true,
      url: '/noticia/2',
      title: 'O que muda na política de viagens',
      description: 'Diárias reajustadas, reembolso pelo celular e passagens com mais antecedência.',
      thumbName: '/media/nuvra/caminhao-524.jpg',
    },
    likes: 19,
  },
  {
    by: 'Comercial',
    hoursAgo: 22,
    text: 'Saiu na imprensa: nossos molhos entre os melhores do país 🍅',
    link: {
      internal: false,
      url: 'https://www.example.com/gastronomia/melhores-molhos',
      title: 'Os dez melhores molhos de tomate do supermercado',
      description:
        'Provamos 32 marcas às cegas. O vencedor vem da Serra Gaúcha e custa menos do que se imagina.',
      thumbName: '/media/nuvra/molhos-524.jpg',
    },
    likes: 98,
    comments: [['Produção', 'Eu já sabia 😎']],
  },
  {
    by: 'Tecnologia',
    hoursAgo: 70,
    text: 'A página sobre senhas e acesso de casa foi atualizada. Vale a leitura de um minuto.',
    link: {
      internal: true,
      url: '/wiki/5',
      title: 'Seu computador',
      description: 'Senha, acesso remoto e troca de equipamento',
    },
    likes: 23,
  },
  {
    by: 'Comercial',
    hoursAgo: 75,
    text: 'Nossos colegas do Uruguai mandam um abraço e agradecem pela visita da semana passada. As portas estão sempre abertas!',
    originalLanguage: 'Traduzido do espanhol',
    likes: 36,
  },
  {
    by: 'Recursos Humanos',
    hoursAgo: 95,
    text: `Vagas internas abertas esta semana:

• Analista de qualidade pleno, Bento Gonçalves
• Líder de expedição, Jundiaí
• Desenvolvedor de sistemas, Caxias do Sul ou remoto
• Consultor de vendas, São Paulo

Quem está há mais de seis meses na função pode se candidatar. Converse antes com o seu gestor e atualize o seu perfil, com formação e cursos: é a primeira coisa que olhamos. O processo tem três etapas (inscrição, conversa com o RH e entrevista com a área) e todos recebem retorno, também quem não for escolhido.`,
    likes: 41,
  },
  {
    by: 'Finanças',
    hoursAgo: 290,
    text: 'Como fica a restituição do imposto de renda este ano? Um resumo sem juridiquês:',
    link: {
      internal: false,
      url: 'https://www.example.org/imposto/guia',
      title: 'Guia rápido da declaração',
      description: 'Prazos, deduções e os erros mais comuns.',
    },
    likes: 31,
  },
];

const sketches = [
  ...longPosts,
  ...postRows
    .trim()
    .split(/\n(?=  \S)/)
    .map(parseExamplePost),
].sort((one, other) => one.hoursAgo - other.hoursAgo);

function parseExamplePost(lines: string): ExamplePost {
  const [post, ...comments] = lines.trim().split('\n');
  const [[hoursAgo, by, likes, file, group, text]] = parseTable(post);
  const [name, ending] = file.split('.');
  return {
    by,
    hoursAgo: Number(hoursAgo),
    text,
    likes: Number(likes),
    photo: ending === 'jpg' ? name : undefined,
    video: ending === 'mp4' ? name : undefined,
    group,
    comments: comments.map((line) => line.trim().split(/: (.*)/) as [string, string]),
  };
}

/** Creates the company's posts, the newest first. All dates are relative to now. */
export function createExamplePosts(company: Company): Post[] {
  const { people } = company;
  const chance = createRandomGenerator(11);
  const { pick, number } = chance;
  const find = createAuthorFinder(company, chance);
  const now = Date.now();

  return sketches.map((sketch, i): Post => {
    const { by, hoursAgo, text, likes = 0, comments = [], photo, video, link, originalLanguage } = sketch;
    const group = company.findGroupByName(sketch.group);
    const readers = group ? people.filter(({ id }) => group.memberIds.has(id)) : people;
    const createdOn = now - hoursAgo * HOUR_MS;
    const likedBy = new Set<number>();
    while (likedBy.size < Math.min(likes, readers.length - 1)) likedBy.add(pick(readers.slice(1)).id);
    return {
      id: sketches.length - i,
      authorId: find(by, readers).id,
      text,
      createdOn,
      groupId: group?.id,
      likedBy,
      comments: comments.map(([author, said], place) => {
        const pause = ((hoursAgo * HOUR_MS) / (comments.length + 1)) * (place + 0.3 + number(5) / 10);
        return createComment(find(author, readers).id, said, createdOn + pause);
      }),
      file: photo
        ? {
            mimeType: 'image/jpeg',
            url: `/media/nuvra/${photo}-720.jpg`,
            previewUrl: `/media/nuvra/${photo}-524.jpg`,
          }
        : video
          ? {
              mimeType: 'video/mp4',
              url: `/media/nuvra/${video}.mp4`,
              previewUrl: `/media/nuvra/${video}.jpg`,
            }
          : undefined,
      link,
      originalLanguage,
    };
  });
}
