import type { KeywordTO } from '../../src/records/records.ts';
import { interests } from './keywords.ts';
import type { Person } from './people.ts';
import { createRandomGenerator } from './random.ts';
import { parseTable } from './table.ts';

export interface Group {
  id: number;
  name: string;
  description: string;
  /** People can't join or leave a locked group by themselves. */
  locked: boolean;
  creatorId: number;
  memberIds: Set<number>;
  keywords: KeywordTO[];
}

/**
 * The columns: name ("*" marks a locked group), number of random members, ids of further members (the first is the
 * creator), keywords, description.
 */
const groupRows = parseTable(`
  Café com Tecnologia | 14 | 2 1 | tecnologia, aprendizado | Conversas curtas sobre o que estamos aprendendo em TI. Toda quinta, às 15h, na copa do 2º andar.
  Todos pela Segurança | 260 | 3 1 2 | segurança, cipa | Dicas, alertas e conquistas da segurança do trabalho em todas as unidades. Viu um risco? Conte aqui.
  Comitê de Ética * | 4 | 3 | | Espaço reservado aos membros do comitê.
  Projeto Novo ERP * | 9 | 2 1 | erp, projetos | Equipe de implantação do novo ERP: cronograma, decisões e pendências da semana.
  Corrida e Caminhada | 37 | | saúde, bem-estar | Treinos aos sábados no parque e inscrições para as provas da região. Todos os ritmos são bem-vindos!
  Receitas da Serra | 52 | | receitas | Receitas com nossas massas e molhos, testadas na cozinha de quem faz.
  Caronas Caxias – Bento | 18 | 1 | mobilidade | Ofereça ou encontre uma carona entre a matriz e a fábrica de Bento Gonçalves.
  Orçamento 2027 * | 6 | 3 2 | | Construção do orçamento anual com as diretorias.
  Clube do Livro | 11 | | leitura, cultura | Um livro por mês e uma boa conversa no final.
  Mães e Pais da Serra Clara | 44 | | | Troca de experiências, doações de roupas e brinquedos, e dicas para conciliar tudo.
  Fotografia | 8 | | | Saídas fotográficas e desafios mensais.
  Melhoria Contínua | 61 | | lean, qualidade | Ideias que reduziram desperdício nas linhas, contadas por quem as teve.
  Brigada de Incêndio – Matriz * | 16 | | | Escala, treinamentos e simulados da brigada da matriz.
  Futebol de Quarta | 22 | | | Lista dos confirmados e sorteio dos times.
  Sustentabilidade | 33 | | meio ambiente | Reciclagem, energia e água: o que cada unidade está fazendo.
  Inglês na Hora do Almoço | 13 | | | Conversação às terças, sala 204.
  Voluntariado | 29 | | | Ações com escolas e asilos da nossa comunidade.
  Dados e Indicadores | 12 | 2 | dados | Dúvidas e novidades sobre os painéis da empresa.
  Jogos de Tabuleiro | 0 | 1 | | Encontros na última sexta do mês.
  Festa de Fim de Ano | 7 | | | Organização da festa: local, música, comidas e a lista do amigo secreto.
  Horta da Fábrica | 5 | | | Quem rega, quem planta e quem colhe.
  Compradores da Região Sul * | 5 | | | Fornecedores e negociações.
  Música na Copa | 9 | | | Violão, voz e bons pedidos.
`);

const parseNumberList = (text: string) => text.split(' ').filter(Boolean).map(Number);
const parseWordList = (text: string) => text.split(', ').filter(Boolean);

/** The newest group comes first. */
export function createExampleGroups(people: readonly Person[]): Group[] {
  const { pick } = createRandomGenerator(31);
  const tags = [...new Set(groupRows.flatMap(([, , , keywords]) => parseWordList(keywords)))];
  // The first three people are the demo users. They are members only of the groups whose rows contain their ids.
  const others = people.slice(3);
  return groupRows.map(([title, size, named, keywords, description], i) => {
    const memberIds = new Set(
      parseNumberList(named).filter((id) => people.some((person) => person.id === id)),
    );
    const full = Math.min(memberIds.size + Number(size), others.length);
    while (memberIds.size < full) memberIds.add(pick(others).id);
    const [creatorId = people[0].id] = memberIds;
    return {
      id: groupRows.length - i,
      name: title.replace(' *', ''),
      description,
      locked: title.endsWith('*'),
      creatorId,
      memberIds,
      keywords: parseWordList(keywords).map(
        (tag) => interests.find(({ name }) => name === tag) ?? { id: 100 + tags.indexOf(tag), name: tag },
      ),
    };
  });
}
