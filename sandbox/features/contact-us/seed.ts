import { extname } from 'node:path';
import type { ContactUsTypeItem } from '../../../src/pages/contact-us/records.ts';
import { DAY_MS } from '../../clock.ts';
import type { Company } from '../../company.ts';
import { createRandomGenerator } from '../../seed/random.ts';
import type { Report } from './reports.ts';

export const reportTypes: readonly ContactUsTypeItem[] = [
  { itemLabel: 'Reclamação', itemValue: 'CRITICISM' },
  { itemLabel: 'Denúncia', itemValue: 'COMPLAIN' },
  { itemLabel: 'Sugestão', itemValue: 'SUGGESTION' },
  { itemLabel: 'Elogio', itemValue: 'PRAISE' },
];

/** The placeholder of the description field for each type of report. */
export const descriptionPlaceholders: Readonly<Record<string, string>> = {
  COMPLAIN: 'Conte o que aconteceu, quando, onde e quem mais viu...',
  SUGGESTION: 'Descreva a sua ideia e o que ela melhora...',
  PRAISE: 'Quem merece o elogio, e por quê?',
};

export const aboutText = `
<h2>Um canal seguro para você</h2>
<p>Aqui você fala com a <b>Ouvidoria da Serra Clara</b>: uma equipe pequena, que responde à diretoria e guarda sigilo sobre tudo o que recebe.</p>
<h3>Posso falar sem me identificar?</h3>
<p>Sim. Em um registro anônimo ninguém vê o seu nome, nem a equipe da Ouvidoria. Você acompanha a resposta aqui mesmo, pelo protocolo.</p>
<h3>O que acontece depois?</h3>
<p>Em até cinco dias úteis a análise começa. Se faltar alguma informação, a pergunta aparece na sua manifestação.</p>
<h3>Retaliação</h3>
<p>Quem relata de boa-fé é protegido. Se alguém pressionar você por causa de um relato, conte à Ouvidoria.</p>
<p>Em uma emergência ligue <a href="tel:190">190</a>. Para conversar com alguém, a qualquer hora, <a href="tel:188">188</a>.</p>`;

type Texts = 'classification' | 'info' | 'response' | 'treatment' | 'conclusion';

interface Seed
  extends
    Pick<Report, 'type' | 'subject' | 'text'>,
    Partial<Pick<Report, Texts | 'authorId' | 'anonymous' | 'status'>> {
  daysAgo: number;
  /** File names of pictures and videos. */
  evidence?: string[];
  questions?: { question: string; daysAgo: number; answer?: string; answeredDaysAgo?: number }[];
  comments?: { authorId: number; text: string; daysAgo: number }[];
}

const seeds: Seed[] = [
  {
    daysAgo: 0.2,
    type: 'SUGGESTION',
    subject: 'Bicicletário coberto na fábrica',
    text: 'Muita gente já vem de bicicleta. Um espaço coberto e com câmera ajudaria nos dias de chuva.',
  },
  {
    daysAgo: 1,
    authorId: 1,
    anonymous: true,
    type: 'COMPLAIN',
    classification: 'ASSEDIOMORAL',
    subject: 'Supervisor do turno da noite, linha de molhos',
    text: 'Ele grita com a equipe na frente de todos e ameaça quem pede para ir ao médico.\nAconteceu três vezes neste mês.',
    status: 'INPROGRESS',
    info: 'Recebemos o seu relato e começamos a análise. Obrigado pela confiança.',
    questions: [{ question: 'Em que dias isso aconteceu? Alguém mais estava presente?', daysAgo: 0.4 }],
    comments: [
      { authorId: 3, text: 'Falei com o RH da unidade, sem dar detalhes do relato.', daysAgo: 0.6 },
      { authorId: 2, text: 'Há outro relato parecido do mês passado. Vamos tratar juntos.', daysAgo: 0.5 },
    ],
  },
  {
    daysAgo: 2,
    anonymous: true,
    type: 'COMPLAIN',
    classification: 'FURTODESVIO',
    subject: 'Motorista da rota Campinas',
    text: 'Caixas são descarregadas antes do destino. Mando fotos do caminhão e um vídeo da entrega.',
    evidence: ['photo-book/caminhao-2.jpg', 'photo-book/caminhao-3.jpg', 'nuvra/entrega.mp4'],
  },
  {
    daysAgo: 3,
    type: 'CRITICISM',
    subject: 'Ar-condicionado do segundo andar',
    text: 'Há duas semanas trabalhamos a 30 graus. O chamado foi fechado sem conserto.',
    status: 'INPROGRESS',
    info: 'Estamos em contato com a manutenção predial.',
  },
  {
    daysAgo: 6,
    authorId: 1,
    type: 'SUGGESTION',
    subject: 'Opção vegetariana no refeitório',
    text: 'Às sextas quase nunca há um prato sem carne. Um segundo prato fixo resolveria.',
  },
  {
    daysAgo: 9,
    type: 'PRAISE',
    subject: 'Equipe de suporte',
    text: 'Atenderam a loja num domingo à noite e ficaram até tudo voltar. Obrigada!',
    status: 'CLOSED',
    info: 'Que bom saber disso! Vamos contar à equipe.',
    response: 'O elogio foi lido na reunião da área.',
    treatment: 'Encaminhado ao gestor do suporte.',
    conclusion: 'Elogio registrado na avaliação da equipe.',
  },
  {
    daysAgo: 14,
    type: 'COMPLAIN',
    classification: 'CONFLITOINTERESSE',
    subject: 'Comprador de embalagens',
    text: 'O fornecedor escolhido pertence a um parente dele.',
    status: 'INPROGRESS',
    info: 'A análise começou com a área de auditoria.',
    questions: [
      {
        question: 'Você sabe o nome do fornecedor?',
        daysAgo: 12,
        answer: 'Embalagens do Vale. O contrato é de março.',
        answeredDaysAgo: 11,
      },
    ],
  },
  {
    daysAgo: 21,
    authorId: 1,
    type: 'CRITICISM',
    subject: 'Estacionamento sem iluminação',
    text: 'Depois das 18h não se enxerga nada entre o portão e o prédio B.',
    status: 'CLOSED',
    info: 'Pedimos uma vistoria para esta semana.',
    response: 'Foram instaladas quatro luminárias novas.',
    treatment: 'Vistoria com a segurança patrimonial e compra das luminárias.',
    conclusion: 'Procedente e resolvida.',
    questions: [
      {
        question: 'Fica no lado da portaria 1 ou da 2?',
        daysAgo: 20,
        answer: 'Da portaria 2.',
        answeredDaysAgo: 19,
      },
    ],
  },
  {
    daysAgo: 25,
    type: 'CRITICISM',
    subject: 'Ônibus fretado sempre atrasado',
    text: 'A linha 4 chega depois do início do turno pelo menos duas vezes por semana.',
  },
  {
    daysAgo: 30,
    anonymous: true,
    type: 'COMPLAIN',
    classification: 'ASSEDIOSEXUAL',
    subject: 'Gerente de uma das lojas',
    text: 'Manda mensagens à noite e comenta o corpo das atendentes.',
    status: 'CLOSED',
    info: 'Lemos o seu relato com atenção. A análise começou hoje, em sigilo.',
    response: 'O caso foi apurado e as medidas cabíveis foram tomadas.',
    treatment: 'Entrevistas com a equipe, com apoio externo.',
    conclusion: 'Procedente. Desligamento da pessoa denunciada.',
    comments: [{ authorId: 3, text: 'O apoio psicológico à equipe continua até o fim do mês.', daysAgo: 8 }],
  },
  {
    daysAgo: 34,
    type: 'SUGGESTION',
    subject: 'Troca de livros entre as unidades',
    text: 'Uma estante na entrada de cada unidade, com livros que viajam no malote.',
    status: 'CLOSED',
    info: 'Gostamos da ideia e vamos falar com a comunicação.',
    response: 'A primeira estante fica na Matriz a partir de segunda-feira.',
    treatment: 'Projeto-piloto com a comunicação interna.',
    conclusion: 'Sugestão aceita.',
  },
  {
    daysAgo: 41,
    type: 'COMPLAIN',
    classification: 'VIOLACAO',
    subject: 'Encarregado do armazém',
    text: 'Pede para bater o ponto e voltar a trabalhar.',
    status: 'CLOSED',
    info: 'Começamos a conferir os registros de ponto.',
    response: 'As horas serão pagas na próxima folha.',
    treatment: 'Conferência de três meses de registros.',
    conclusion: 'Procedente. Advertência e treinamento.',
  },
  {
    daysAgo: 52,
    type: 'PRAISE',
    subject: 'Cozinheiras do refeitório',
    text: 'A polenta de quinta-feira merece um prêmio.',
    status: 'CLOSED',
    info: 'O recado já está no mural da cozinha.',
    response: 'Elogio entregue.',
    treatment: 'Nenhuma.',
    conclusion: 'Elogio registrado.',
  },
];

export function createExampleReports({ people, units }: Company): Report[] {
  const { pick } = createRandomGenerator(14);
  const now = Date.now();
  const ago = (days: number) => now - days * DAY_MS;
  const authors = people.filter(({ id, active }) => active && id > 3);
  return seeds.map(({ daysAgo, evidence = [], questions = [], comments = [], ...seed }, i): Report => {
    const author = people.find(({ id }) => id === seed.authorId) ?? pick(authors);
    const id = seeds.length - i;
    return {
      authorId: author.id,
      anonymous: false,
      status: 'OPEN',
      unitId: (units.find(({ id }) => id === author.unitId) ?? units[0]).id,
      department: author.department,
      files: evidence.map((file, i) => ({
        name: `Evidência ${i + 1}${extname(file)}`,
        mimeType: file.endsWith('.mp4') ? 'video/mp4' : 'image/jpeg',
        secureS3Url: `/media/${file}`,
      })),
      ...seed,
      id,
      protocol: String(202_600_010_000 + 37 * id),
      createdOn: ago(daysAgo),
      respondedInfoOn: seed.info === undefined ? undefined : ago(daysAgo * 0.9),
      respondedOn: seed.response === undefined ? undefined : ago(daysAgo * 0.3),
      questions: questions.map(({ question, daysAgo, answer, answeredDaysAgo }, i) => ({
        id: 10 * id + i,
        question,
        questionedOn: ago(daysAgo),
        answer,
        answeredOn: answeredDaysAgo === undefined ? undefined : ago(answeredDaysAgo),
      })),
      comments: comments.map(({ authorId, text, daysAgo }) => ({ authorId, text, createdOn: ago(daysAgo) })),
    };
  });
}
