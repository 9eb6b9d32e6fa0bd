import type { Ticket } from './records';

interface SurveyAnswer {
  value: string;
  label: string;
  /** The text that the service desk expects for this answer, if it differs from the label. */
  serviceDeskText?: string;
}

interface SurveyQuestion {
  /** The subject of the question, such as "AGILIDADE". */
  heading?: string;
  text: string;
}

export interface Survey {
  name: string;
  introduction: string;
  questions: readonly SurveyQuestion[];
  answers: readonly SurveyAnswer[];
  successText: string;
  errorText: string;
}

const commonSurveyParts: Omit<Survey, 'name' | 'introduction'> = {
  questions: [
    {
      heading: 'CORDIALIDADE',
      text: 'Ao ser atendido pela área, a postura do colaborador foi adequada? Houve cortesia?',
    },
    {
      heading: 'AGILIDADE',
      text: 'O tempo de resposta às suas solicitações foi satisfatório? O atendimento foi ágil? As informações foram respondidas de forma clara e objetiva?',
    },
    {
      heading: 'EFICÁCIA',
      text: 'O atendimento prestado atingiu as suas expectativas? Você está satisfeito com este atendimento?',
    },
  ],
  answers: [
    { value: '10', label: 'Ótimo' },
    { value: '20', label: 'Bom' },
    { value: '30', label: 'Regular', serviceDeskText: 'regular' },
    { value: '40', label: 'Insatisfatório' },
  ],
  successText: 'Avaliação enviada com sucesso.',
  errorText: 'Erro ao inserir avaliação. Favor tentar novamente.',
};

const surveysByKind: Readonly<Record<string, Survey>> = {
  CSC: {
    ...commonSurveyParts,
    name: 'PesquisaCSC',
    introduction:
      'Para aumentar a qualidade de nossos serviços prestados pela equipe de CSC, solicitamos que responda a pesquisa abaixo, incluindo se possível nos campos de comentários os pontos onde acertamos e onde podemos melhorar.',
  },
  TI: {
    ...commonSurveyParts,
    name: 'PesquisaTI',
    introduction:
      'Para aumentar a qualidade de nossos serviços prestados pela TI, solicitamos que responda a pesquisa abaixo, incluindo se possível nos campos de comentários os pontos onde acertamos e onde podemos melhorar',
  },
  Comunicação: {
    name: 'Pesquisa Comunicação',
    introduction:
      'Para que possamos evoluir na qualidade de atendimento dos nossos clientes internos, convidamos você a responder a nossa pesquisa de satisfação abaixo, incluindo, se possível nos campos de comentários os pontos onde acertamos e onde podemos melhorar.',
    questions: [
      {
        // The service desk only recognizes this question with the space at the beginning.
        text: ' Referente a cordialidade, você está satisfeito com a postura do colaborador que lhe atendeu?',
      },
      {
        text: 'Em relação a criatividade apresentada no resultado final da sua demanda, você se considera:',
      },
      {
        text: 'Qual o seu nível de satisfação em relação ao atendimento prestado pelo time de comunicação durante esta solicitação específica?',
      },
      {
        text: 'No geral, qual o seu nível de satisfação com os serviços prestados pela área de comunicação interna da Keswin?',
      },
    ],
    answers: [
      { value: '10', label: 'Muito Satisfeito' },
      { value: '20', label: 'Satisfeito' },
      { value: '30', label: 'Indiferente' },
      { value: '40', label: 'Insatisfateito', serviceDeskText: 'Insatisfatório' },
      { value: '50', label: 'Muito Insatisfateito', serviceDeskText: 'Muito Insatisfatório' },
    ],
    successText: 'Formulario adicionado com sucesso.',
    errorText: 'Erro completar formulario. Favor tentar novamente.',
  },
};

export const findSurveyForTicket = ({ surveyKind = '' }: Pick<Ticket, 'surveyKind'>): Survey | undefined =>
  Object.hasOwn(surveysByKind, surveyKind) ? surveysByKind[surveyKind] : undefined;

/**
 * Converts a completed survey to the format of the service desk: a list of all possible answers, with the chosen
 * answers marked.
 */
export const toServiceDeskSurveyRecord = (
  { name, questions, answers }: Survey,
  id: Ticket['id'],
  chosen: readonly string[],
  comment: string,
) => ({
  comentario: comment,
  idSolicitacao: String(id),
  nome: name,
  perguntas: questions.map(({ text }, i) => ({
    lstPossiveisRespostas: answers.map(({ value, label, serviceDeskText = label }) => ({
      resposta: value,
      texto: serviceDeskText,
      selecionada: value === chosen[i] ? '1' : '0',
    })),
    pergunta: text,
    resposta: chosen[i],
    seguencia: String(10 * (i + 1)),
  })),
});
