/*
 * Describes the ticket categories of the service desk as a nested tree and turns it into a flat
 * list once, when the module is loaded. The flattening gives each category its id, its path and
 * the survey kind of its highest level. `listSubcategories` then lets a caller go down level by
 * level, by filtering that list by `parentId`.
 */
import type {
  ServiceDeskCategoryQuestionTO,
  ServiceDeskCategoryTO,
} from '../../../src/pages/service-desk/records.ts';

interface CategoryNode {
  name: string;
  /** True if a manager has to approve a ticket of this category before the service desk works on it. */
  approved?: true;
  /**
   * `TicketStore.open` pairs the answers with these by position in the array, not by `order`.
   */
  questions?: ServiceDeskCategoryQuestionTO[];
  below?: CategoryNode[];
}

export interface Category extends ServiceDeskCategoryTO {
  parentId: number;
  /** The names of the categories above this one and its own name, joined with ".". */
  path: string;
  needsApproval: boolean;
  /** The kind of survey that users can fill in after a ticket of this category has been closed. */
  surveyKind: string;
}

const createChoiceQuestion = (title: string, ...texts: string[]): ServiceDeskCategoryQuestionTO => ({
  order: 1,
  title,
  multipleChoice: true,
  answers: texts.map((text) => ({ text })),
});
const createTextQuestion = (title: string, order = 2): ServiceDeskCategoryQuestionTO => ({
  order,
  title,
  multipleChoice: false,
  answers: [],
});

/**
 * `kind` is given on the highest level only, and the levels below take it over as `surveyKind`.
 * `approved` isn't passed down, so each category that needs approval has to set it itself.
 */
const groups: (CategoryNode & { kind: string })[] = [
  {
    name: 'Tecnologia',
    kind: 'TI',
    below: [
      {
        name: 'Equipamentos',
        below: [
          {
            name: 'Notebook',
            below: [
              {
                name: 'Novo equipamento',
                approved: true,
                questions: [
                  createChoiceQuestion(
                    'Qual modelo atende você?',
                    'Leve, para viagens',
                    'Padrão',
                    'Para projetos gráficos',
                  ),
                  createTextQuestion('Em que unidade será entregue?', 1),
                  createTextQuestion('Precisa de algum programa especial?'),
                ],
              },
              {
                name: 'Conserto',
                questions: [
                  createTextQuestion('O que acontece ao ligar?', 1),
                  createTextQuestion('Número do patrimônio'),
                ],
              },
            ],
          },
          { name: 'Monitor', questions: [createChoiceQuestion('Quantos?', 'Um', 'Dois')] },
          { name: 'Celular corporativo', approved: true },
        ],
      },
      {
        name: 'Acessos',
        below: [
          { name: 'Senha bloqueada' },
          {
            name: 'Pasta de rede',
            approved: true,
            questions: [
              createTextQuestion('Caminho da pasta', 1),
              createChoiceQuestion('Tipo de acesso', 'Leitura', 'Leitura e escrita'),
            ],
          },
          { name: 'VPN', below: [{ name: 'Primeiro acesso', approved: true }, { name: 'Não conecta' }] },
        ],
      },
    ],
  },
  {
    name: 'Centro de Serviços Compartilhados',
    kind: 'CSC',
    below: [
      {
        name: 'Serviços ao Funcionário',
        below: [
          {
            name: 'Crachá',
            questions: [createChoiceQuestion('Motivo', 'Perda', 'Defeito', 'Mudança de nome')],
          },
          { name: 'Vale-transporte' },
          { name: 'Informe de rendimentos' },
        ],
      },
      {
        name: 'Manutenção Predial',
        below: [
          { name: 'Ar-condicionado', questions: [createTextQuestion('Andar e sala', 1)] },
          { name: 'Iluminação', questions: [createTextQuestion('Andar e sala', 1)] },
        ],
      },
    ],
  },
  {
    name: 'Comunicação Interna',
    kind: 'Comunicação',
    below: [
      {
        name: 'Materiais',
        below: [
          {
            name: 'Cartaz ou banner',
            questions: [createTextQuestion('Para quando?', 1), createTextQuestion('Medidas')],
          },
          { name: 'Apresentação' },
        ],
      },
    ],
  },
];

function flattenCategoryTree(
  nodes: readonly (CategoryNode & { kind?: string })[],
  parent?: Category,
): Category[] {
  return nodes.flatMap(({ name, approved = false, questions, below = [], kind = '' }, i) => {
    // Appends the position to the parent's id: Tecnologia is 1, Equipamentos 11, Notebook 111 and
    // Conserto 1112. Ids stay unique with up to ten siblings. An eleventh child of category 1
    // would get 10 * 1 + 11 = 21, which is also the first child of category 2. Inserting a
    // category before others shifts the ids of those after it and of everything below them.
    const id = 10 * (parent?.id ?? 0) + i + 1;
    const category: Category = {
      id,
      name,
      categoryId: `pcat:${40_000 + id}`,
      questions,
      parentId: parent?.id ?? 0,
      path: parent ? `${parent.path}.${name}` : name,
      needsApproval: approved,
      surveyKind: parent?.surveyKind ?? kind,
    };
    // A parent comes before its descendants, and siblings keep their order, which is also the
    // order that `listSubcategories` returns.
    return [category, ...flattenCategoryTree(below, category)];
  });
}

/**
 * All categories of tickets in one flat list. `parentId` is the id of the category above, or 0 on the highest level.
 */
export const catalogue: readonly Category[] = flattenCategoryTree(groups);

/** Returns the categories below this one, or the category itself if it is on the lowest level. */
export function listSubcategories(id: number): ServiceDeskCategoryTO[] {
  // With 0, this finds the highest level.
  const found = catalogue.filter(({ parentId }) => parentId === id);
  // For example, 11 gives Notebook, Monitor and Celular corporativo, while 112 has nothing below
  // it and gives Monitor itself. An unknown id gives an empty list. Copying just four fields keeps
  // the path, the approval and the survey kind out of the result.
  return (found.length ? found : catalogue.filter((category) => category.id === id)).map(
    ({ id, name, categoryId, questions }) => ({ id, name, categoryId, questions }),
  );
}
