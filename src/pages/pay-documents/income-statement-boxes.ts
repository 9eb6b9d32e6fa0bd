/**
 * The boxes with amounts of money in the yearly income statement. The names of the boxes come from the official
 * Brazilian form and are never translated.
 */
export const amountBoxes: readonly { box: 3 | 4 | 5 | 6; name: string; fields: readonly string[] }[] = [
  {
    box: 3,
    name: '3. Rendimentos Tributáveis, Deduções e Imposto sobre a Renda Retido na Fonte',
    fields: [
      '1. Total dos rendimentos (inclusive férias)',
      '2. Contribuição previdenciária oficial',
      '3. Contribuição a entidades de previdência complementar, pública ou privada, e a fundos de aposentadoria programada individual (Fapi) (preencher também o quadro 7)',
      '4. Pensão alimentícia',
      '5. Imposto sobre a renda retido na fonte',
    ],
  },
  {
    box: 4,
    name: '4. Rendimentos Isentos e Não Tributáveis',
    fields: [
      '1. Parcela isenta dos proventos de aposentadoria, reserva remunerada, reforma e pensão (65 anos ou mais)',
      '2. Diárias e ajudas de custo',
      '3. Pensão e proventos de aposentadoria ou reforma por moléstia grave; proventos de aposentadoria ou reforma por acidente em serviço',
      '4. Lucros e dividendos, apurados a partir de 1996, pagos por pessoa jurídica (lucro real, presumido ou arbitrado)',
      '5. Valores pagos ao titular ou sócio da microempresa ou empresa de pequeno porte, exceto pro labore, aluguéis ou serviços prestados',
      '6. Indenizações por rescisão de contrato de trabalho, inclusive a título de PDV e por acidente de trabalho',
      '7. Outros (especificar)',
    ],
  },
  {
    box: 5,
    name: '5. Rendimentos Sujeitos à Tributação Exclusiva (rendimento líquido)',
    fields: [
      '1. Décimo terceiro salário',
      '2. Imposto sobre a renda retido na fonte sobre 13º salário',
      '3. Outros',
    ],
  },
  {
    box: 6,
    name: '6. Rendimentos Recebidos Acumuladamente - Art. 12-A da Lei nº 7.713, de 1988 (sujeitos à tributação exclusiva)',
    fields: [
      '1. Total dos rendimentos tributáveis (inclusive férias e décimo terceiro salário)',
      '2. Exclusão: Despesas com a ação judicial',
      '3. Dedução: Contribuição previdenciária oficial',
      '4. Dedução: Pensão alimentícia',
      '5. Imposto sobre a renda retido na fonte',
      '6. Rendimentos isentos de pensão, proventos de aposentadoria ou reforma por moléstia grave ou aposentadoria ou reforma por acidente em serviço',
    ],
  },
];

export const ADDITIONAL_INFORMATION_BOX_NAME = '7. Informações Complementares';

const moneyFormat = new Intl.NumberFormat('pt-BR', {
  minimumIntegerDigits: 3,
  minimumFractionDigits: 2,
  maximumFractionDigits: 2,
});

/** Formats an amount as in the official income statement, such as "005,50" and "1.500,00". */
export const formatStatementAmount = (value?: number | string | null): string =>
  typeof value === 'number' ? moneyFormat.format(value) : '';
