import type { NuvraLinkTO } from '../../../src/pages/feed/records.ts';
import { newComment } from '../../comments.ts';
import type { Company } from '../../company.ts';
import type { Post } from './posts.ts';
import type { Person } from '../../seed/people.ts';
import { random } from '../../seed/random.ts';

/** Who writes: one of the people to sign in as, or somebody of an area. */
type Author = 'ana' | 'bruno' | 'carla' | (string & {});

interface Sketch {
  by: Author;
  hoursAgo: number;
  text: string;
  likes?: number;
  comments?: [by: Author, text: string][];
  photo?: string;
  video?: string;
  link?: NuvraLinkTO;
  group?: string;
  originalLanguage?: string;
}

const sketches: Sketch[] = [
  {
    by: 'Recursos Humanos',
    hoursAgo: 0.4,
    text: 'Bom dia, pessoal! ☀️ Assim amanheceu a serra, vista do estacionamento da matriz. Que seja uma ótima semana para todos nós. #bomdia #serraclara',
    photo: 'serra',
    likes: 48,
    comments: [
      ['Comercial', 'Que vista! Saudade daí.'],
      ['bruno', 'Vale acordar cedo 😄'],
    ],
  },
  {
    by: 'Produção',
    hoursAgo: 1.6,
    text: 'A linha 3 de molhos está de cara nova! Depois de quatro semanas de reforma, voltamos com 20% mais capacidade e muito menos barulho. Parabéns à equipe da manutenção! 👏',
    video: 'linha',
    likes: 73,
    comments: [
      ['Produção', 'Orgulho desse time!'],
      ['carla', 'Parabéns a todos os envolvidos. Vou aí conhecer na quinta.'],
      ['Logística', 'O armazém já se prepara para os 20% a mais 💪'],
    ],
  },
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
    by: 'ana',
    hoursAgo: 7,
    text: 'Hoje a copa do 2º andar está em festa: parabéns, @bruno.lima! 🎂 Tem bolo até as 16h (ou até acabar).',
    photo: 'bolo',
    likes: 64,
    comments: [
      ['bruno', 'Obrigado, gente! Vocês são demais ❤️'],
      ['Finanças', 'Acabou às 15h10. Fica o registro.'],
      ['ana', 'Eu avisei 😂'],
    ],
  },
  {
    by: 'Comercial',
    hoursAgo: 9,
    text: 'Alguém tem o contato da gráfica que fez os folders da última feira? Preciso para amanhã.',
    comments: [['Comercial', 'Te mandei no chat!']],
    likes: 1,
  },
  {
    by: 'Produção',
    hoursAgo: 20,
    group: 'Todos pela Segurança',
    text: '200 dias sem acidentes na fábrica de Bento Gonçalves! 🦺 Obrigado a quem confere, pergunta e para a máquina quando precisa. #segurança',
    photo: 'fabrica',
    likes: 156,
    comments: [['bruno', 'Rumo aos 365!']],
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
    hoursAgo: 26,
    text: 'Manutenção programada: o sistema de pedidos fica fora do ar no sábado, das 22h às 2h. Quem precisar emitir notas nesse horário, fale antes com o suporte.',
    likes: 7,
  },
  {
    by: 'Logística',
    hoursAgo: 29,
    text: 'Um dia na estrada com a nossa entrega, em poucos segundos. Respeito a quem leva nossos produtos até a mesa das pessoas! 🚚',
    video: 'entrega',
    likes: 87,
    comments: [['Logística', 'Essa curva eu conheço bem!']],
  },
  {
    by: 'Recursos Humanos',
    hoursAgo: 34,
    text: 'Bem-vindos aos 11 colegas que começaram hoje! Passem na sala 204 para dizer oi.',
    photo: 'equipe',
    likes: 91,
    comments: [
      ['Tecnologia', 'Sejam muito bem-vindos!'],
      ['Comercial', 'Bem-vindos 🎉'],
    ],
  },
  {
    by: 'Tecnologia',
    hoursAgo: 44,
    group: 'Café com Tecnologia',
    text: 'O café desta quinta é sobre planilhas que viraram monstros. Tragam as suas: vamos domar uma ao vivo.',
    likes: 12,
    comments: [['bruno', 'Tenho uma com 43 abas. Posso levar?']],
  },
  {
    by: 'Produção',
    hoursAgo: 48,
    text: 'Primeira colheita da horta! Os tomates vão para a cozinha do refeitório amanhã 🍅🌱',
    photo: 'horta',
    likes: 58,
  },
  {
    by: 'Comercial',
    hoursAgo: 53,
    text: 'Inauguramos a loja do bairro São Pelegrino. Obrigado a todos que ajudaram a montar as prateleiras até tarde da noite!',
    photo: 'loja',
    likes: 134,
    comments: [['Logística', 'Linda! Amanhã passo aí.']],
  },
  {
    by: 'Finanças',
    hoursAgo: 58,
    text: 'Lembrete: as notas de despesas de novembro só entram no próximo pagamento se chegarem até sexta-feira.',
    likes: 4,
  },
  {
    by: 'Tecnologia',
    hoursAgo: 70,
    text: 'O guia de senhas seguras foi atualizado. Vale a leitura de cinco minutos.',
    link: {
      internal: true,
      url: '/wiki/1',
      title: 'Guia de senhas seguras',
      description: 'Como criar, guardar e trocar as suas senhas sem anotar em papel.',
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
    by: 'Produção',
    hoursAgo: 80,
    text: 'Talharim com o nosso molho novo de manjericão. Testado e aprovado pelo time da qualidade (várias vezes). Receita nos comentários! #receitas',
    photo: 'massa',
    likes: 142,
    comments: [
      [
        'Produção',
        'Alho no azeite, um pote de molho, 200 ml da água do macarrão, manjericão fresco no final. Não falha.',
      ],
      ['ana', 'Fiz ontem e a família aprovou!'],
    ],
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
    by: 'Recursos Humanos',
    hoursAgo: 99,
    text: 'A corrida da empresa foi um sucesso: 184 participantes e nenhum joelho perdido 🏃‍♀️🏃',
    photo: 'corrida',
    likes: 120,
    comments: [['Finanças', 'O meu quase ficou no quilômetro 4.']],
  },
  {
    by: 'bruno',
    hoursAgo: 102,
    group: 'Projeto Novo ERP',
    text: 'Ata da semana: cadastro de materiais concluído, testes fiscais começam na segunda. Riscos e pendências estão na pasta do projeto.',
    likes: 6,
  },
  {
    by: 'Comercial',
    hoursAgo: 120,
    text: 'Os vídeos do treinamento de vendas já estão no ar: https://www.example.com/treinamento/vendas',
    likes: 15,
  },
  {
    by: 'Finanças',
    hoursAgo: 126,
    text: 'Café fresquinho na copa do 3º andar ☕',
    video: 'cafe',
    likes: 66,
    comments: [['Tecnologia', 'Descendo! Quer dizer, subindo!']],
  },
  {
    by: 'Logística',
    hoursAgo: 133,
    group: 'Caronas Caxias – Bento',
    text: 'Saio da matriz às 17h30 na quinta e tenho dois lugares até Bento. Quem vem?',
    likes: 3,
    comments: [['ana', 'Eu! Te espero na portaria.']],
  },
  {
    by: 'Logística',
    hoursAgo: 140,
    text: 'Perdi um guarda-chuva azul no ônibus da empresa, linha do centro. Alguém viu?',
    likes: 2,
    comments: [['Logística', 'Está na portaria do CD.']],
  },
  {
    by: 'carla',
    hoursAgo: 165,
    text: 'Os números do trimestre mostram: quem cuida das pessoas cuida do resultado. A rotatividade caiu pela metade. Obrigada a cada gestor que parou para ouvir.',
    photo: 'equipe',
    likes: 101,
  },
  {
    by: 'Produção',
    hoursAgo: 190,
    text: 'Visita da escola municipal à fábrica. A pergunta do dia: "quantos macarrões vocês fazem por segundo?" (São uns 900.)',
    photo: 'fabrica',
    likes: 132,
    comments: [['Produção', 'Alguém contou mesmo?']],
  },
  {
    by: 'Tecnologia',
    hoursAgo: 210,
    text: 'Cuidado com e-mails que pedem a sua senha "para liberar o vale-alimentação". São falsos! Na dúvida, encaminhem ao suporte. #segurança',
    likes: 79,
    comments: [['Finanças', 'Recebi um hoje. Obrigada pelo aviso!']],
  },
  {
    by: 'Recursos Humanos',
    hoursAgo: 236,
    text: 'Ponto de coleta de brinquedos na recepção de todas as unidades, até o dia 20. 🧸',
    likes: 55,
  },
  {
    by: 'Logística',
    hoursAgo: 262,
    text: 'Fim de tarde na BR-116, depois da última entrega.',
    photo: 'caminhao',
    likes: 84,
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
  {
    by: 'Produção',
    hoursAgo: 330,
    text: 'Prateleira de degustação renovada no refeitório. Votem no sabor favorito até sexta!',
    photo: 'molhos',
    likes: 47,
    comments: [
      ['ana', 'Manjericão, sempre.'],
      ['Comercial', 'Time pimenta aqui 🌶️'],
    ],
  },
  {
    by: 'ana',
    hoursAgo: 380,
    text: 'Dica: no aplicativo, dá para deixar os módulos que você mais usa no rodapé. Facilita muito!',
    likes: 38,
    comments: [['Recursos Humanos', 'Não sabia! Obrigada, Ana.']],
  },
  {
    by: 'bruno',
    hoursAgo: 450,
    text: 'A equipe de infraestrutura trocou 12 km de cabos em um fim de semana e ninguém percebeu nada na segunda. Esse é o melhor elogio.',
    likes: 93,
  },
];

/** The company's posts, newest first, with times that count back from now. */
export function seedPosts(company: Company): Post[] {
  const { people } = company;
  const { pick, number } = random(11);
  const known = { ana: 1, bruno: 2, carla: 3 } as Record<string, number | undefined>;
  const now = Date.now();

  /** Somebody of the area who may write there. */
  const find = (author: Author, readers: Person[]): Person => {
    const person = company.person(known[author] ?? 0);
    if (person) return person;
    const colleagues = readers.filter(({ id, department }) => id > 3 && department === author);
    return pick(colleagues.length ? colleagues : readers);
  };

  return sketches.map((sketch, i): Post => {
    const { by, hoursAgo, text, likes = 0, comments = [], photo, video, link, originalLanguage } = sketch;
    const group = company.groups.find(({ name }) => name === sketch.group);
    const readers = group ? people.filter(({ id }) => group.memberIds.has(id)) : people;
    const createdOn = now - hoursAgo * 3_600_000;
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
        const pause = ((hoursAgo * 3_600_000) / (comments.length + 1)) * (place + 0.3 + number(5) / 10);
        return newComment(find(author, readers).id, said, createdOn + pause);
      }),
      file: photo
        ? {
            mimeType: 'image/jpeg',
            url: `/media/nuvra/${photo}-720.jpg`,
            thumb: `/media/nuvra/${photo}-524.jpg`,
          }
        : video
          ? { mimeType: 'video/mp4', url: `/media/nuvra/${video}.mp4`, thumb: `/media/nuvra/${video}.jpg` }
          : undefined,
      link,
      originalLanguage,
    };
  });
}
