import type { KeywordTO } from '../../src/shared/records.ts';
import { interests } from './keywords.ts';
import type { Person } from './people.ts';
import { random } from './random.ts';

export interface Group {
  id: number;
  name: string;
  description: string;
  /** A closed group: nobody joins or leaves by themselves. */
  locked: boolean;
  creatorId: number;
  memberIds: Set<number>;
  keywords: KeywordTO[];
}

interface Sketch {
  name: string;
  description: string;
  locked?: true;
  /** How many belong to it beside those named in `with`. */
  size: number;
  /** The first one created it. */
  with?: number[];
  keywords?: string[];
}

const ANA = 1;
const BRUNO = 2;
const CARLA = 3;

const sketches: Sketch[] = [
  {
    name: 'Café com Tecnologia',
    description:
      'Conversas curtas sobre o que estamos aprendendo em TI. Toda quinta, às 15h, na copa do 2º andar.',
    size: 14,
    with: [BRUNO, ANA],
    keywords: ['tecnologia', 'aprendizado'],
  },
  {
    name: 'Todos pela Segurança',
    description:
      'Dicas, alertas e conquistas da segurança do trabalho em todas as unidades. Viu um risco? Conte aqui.',
    size: 260,
    with: [CARLA, ANA, BRUNO],
    keywords: ['segurança', 'cipa'],
  },
  {
    name: 'Comitê de Ética',
    description: 'Espaço reservado aos membros do comitê.',
    locked: true,
    size: 4,
    with: [CARLA],
  },
  {
    name: 'Projeto Novo ERP',
    description: 'Equipe de implantação do novo ERP: cronograma, decisões e pendências da semana.',
    locked: true,
    size: 9,
    with: [BRUNO, ANA],
    keywords: ['erp', 'projetos'],
  },
  {
    name: 'Corrida e Caminhada',
    description:
      'Treinos aos sábados no parque e inscrições para as provas da região. Todos os ritmos são bem-vindos!',
    size: 37,
    keywords: ['saúde', 'bem-estar'],
  },
  {
    name: 'Receitas da Serra',
    description: 'Receitas com nossas massas e molhos, testadas na cozinha de quem faz.',
    size: 52,
    keywords: ['receitas'],
  },
  {
    name: 'Caronas Caxias – Bento',
    description: 'Ofereça ou encontre uma carona entre a matriz e a fábrica de Bento Gonçalves.',
    size: 18,
    with: [ANA],
    keywords: ['mobilidade'],
  },
  {
    name: 'Orçamento 2027',
    description: 'Construção do orçamento anual com as diretorias.',
    locked: true,
    size: 6,
    with: [CARLA, BRUNO],
  },
  {
    name: 'Clube do Livro',
    description: 'Um livro por mês e uma boa conversa no final.',
    size: 11,
    keywords: ['leitura', 'cultura'],
  },
  {
    name: 'Mães e Pais da Serra Clara',
    description: 'Troca de experiências, doações de roupas e brinquedos, e dicas para conciliar tudo.',
    size: 44,
  },
  { name: 'Fotografia', description: 'Saídas fotográficas e desafios mensais.', size: 8 },
  {
    name: 'Melhoria Contínua',
    description: 'Ideias que reduziram desperdício nas linhas, contadas por quem as teve.',
    size: 61,
    keywords: ['lean', 'qualidade'],
  },
  {
    name: 'Brigada de Incêndio – Matriz',
    description: 'Escala, treinamentos e simulados da brigada da matriz.',
    locked: true,
    size: 16,
  },
  { name: 'Futebol de Quarta', description: 'Lista dos confirmados e sorteio dos times.', size: 22 },
  {
    name: 'Sustentabilidade',
    description: 'Reciclagem, energia e água: o que cada unidade está fazendo.',
    size: 33,
    keywords: ['meio ambiente'],
  },
  { name: 'Inglês na Hora do Almoço', description: 'Conversação às terças, sala 204.', size: 13 },
  { name: 'Voluntariado', description: 'Ações com escolas e asilos da nossa comunidade.', size: 29 },
  {
    name: 'Dados e Indicadores',
    description: 'Dúvidas e novidades sobre os painéis da empresa.',
    size: 12,
    with: [BRUNO],
    keywords: ['dados'],
  },
  { name: 'Jogos de Tabuleiro', description: 'Encontros na última sexta do mês.', size: 0, with: [ANA] },
  {
    name: 'Festa de Fim de Ano',
    description: 'Organização da festa: local, música, comidas e a lista do amigo secreto.',
    size: 7,
  },
  { name: 'Horta da Fábrica', description: 'Quem rega, quem planta e quem colhe.', size: 5 },
  { name: 'Compradores da Região Sul', description: 'Fornecedores e negociações.', locked: true, size: 5 },
  { name: 'Música na Copa', description: 'Violão, voz e bons pedidos.', size: 9 },
];

/** The newest group comes first. */
export function seedGroups(people: readonly Person[]): Group[] {
  const { pick } = random(31);
  const tags = [...new Set(sketches.flatMap(({ keywords = [] }) => keywords))];
  // Whoever signs in to try things is in the groups that name them, and in no other.
  const others = people.slice(3);
  return sketches.map(({ name, description, locked = false, size, with: named = [], keywords = [] }, i) => {
    const memberIds = new Set(named.filter((id) => people.some((person) => person.id === id)));
    const full = Math.min(memberIds.size + size, others.length);
    while (memberIds.size < full) memberIds.add(pick(others).id);
    const [creatorId = people[0].id] = memberIds;
    return {
      id: sketches.length - i,
      name,
      description,
      locked,
      creatorId,
      memberIds,
      keywords: keywords.map(
        (tag) => interests.find(({ name }) => name === tag) ?? { id: 100 + tags.indexOf(tag), name: tag },
      ),
    };
  });
}
