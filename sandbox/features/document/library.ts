import type { GeneratedFile } from '../../office.ts';
import { createDocx, createPdf, createXlsx } from '../../office.ts';

export interface SeedFile {
  name: string;
  description?: string;
  keywords?: string[];
  /** The person who last changed the document, and how many days ago. */
  changedById: number;
  changedDaysAgo: number;
  generate: () => GeneratedFile;
}

export interface SeedFolder {
  name: string;
  description: string;
  /** Only the members of this work group can see the folder. */
  group?: string;
  folders?: SeedFolder[];
  files?: SeedFile[];
}

const travelPolicy = `# Política de Viagens
Vale para todas as empresas do grupo a partir de janeiro.

# 1. Antes de viajar
Combine a viagem com seu gestor e envie o formulário "Solicitação de Viagem" com pelo menos dez dias de antecedência. Passagens e hotel são comprados pela Central de Viagens.

# 2. Limites por dia
Refeições: até R$ 110,00. Hotel: até R$ 380,00 nas capitais e R$ 290,00 nas demais cidades. Deslocamentos: táxi ou aplicativo; carro alugado só para trajetos acima de 100 km.

# 3. Na volta
Envie os comprovantes em até cinco dias úteis. O reembolso cai na folha seguinte.

# 4. Dúvidas
Central de Viagens, ramal 4120.`;

const handbook = `# Manual de Boas-vindas
Que bom ter você com a gente!

# Primeiro dia
Retire seu crachá na recepção, conheça sua equipe e almoce por nossa conta no refeitório da matriz.

# Primeira semana
Faça o treinamento de segurança, configure o e-mail e combine com seu gestor as metas dos três primeiros meses.

# Onde encontrar ajuda
Tecnologia: Central de Serviços. Pessoas e folha: RH, ramal 4000. Emergência: ramal 199.`;

export const library: SeedFolder[] = [
  {
    name: 'Políticas e Normas',
    description: 'O que vale para todos, em todas as empresas do grupo',
    files: [
      {
        name: 'Política de Viagens.pdf',
        description: 'Como planejar, comprar e prestar contas de uma viagem a trabalho',
        keywords: ['qualidade'],
        changedById: 3,
        changedDaysAgo: 40,
        generate: () => createPdf(travelPolicy),
      },
      {
        name: 'Código de Conduta.pdf',
        description: 'Nossos compromissos com colegas, clientes e a comunidade',
        changedById: 3,
        changedDaysAgo: 210,
        generate: () =>
          createPdf(
            '# Código de Conduta\nRespeito, cuidado e verdade em cada decisão.\n\nViu algo errado? Fale conosco.',
          ),
      },
      {
        name: 'Norma de Segurança da Informação v2.1 revisada.docx',
        changedById: 12,
        changedDaysAgo: 75,
        generate: () =>
          createDocx('# Segurança da Informação\nSenhas são pessoais. Bloqueie a tela ao sair da mesa.'),
      },
    ],
  },
  {
    name: 'Formulários',
    description: 'Prontos para preencher e enviar',
    folders: [
      {
        name: 'Viagens',
        description: 'Solicitação, adiantamento e reembolso',
        files: [
          {
            name: 'Solicitação de Viagem.pdf',
            description: 'Envie ao seu gestor com dez dias de antecedência',
            keywords: ['qualidade'],
            changedById: 3,
            changedDaysAgo: 38,
            generate: () =>
              createPdf(
                '# Solicitação de Viagem\n\nNome: ________________________________\n\nDestino: _____________________________\n\nSaída: ____/____/______   Volta: ____/____/______\n\nMotivo: ______________________________\n\nAssinatura do gestor: ___________________',
              ),
          },
          {
            name: 'Reembolso de Despesas.xlsx',
            keywords: ['planilhas'],
            changedById: 3,
            changedDaysAgo: 38,
            generate: () =>
              createXlsx([
                ['Data', 'Despesa', 'Valor'],
                ['02/03', 'Táxi até o aeroporto', 84.5],
                ['03/03', 'Almoço', 62],
              ]),
          },
        ],
      },
      {
        name: 'Férias e Folgas',
        description: 'Modelos para acordos de equipe',
        files: [
          {
            name: 'Escala da Equipe.xlsx',
            changedById: 2,
            changedDaysAgo: 12,
            generate: () =>
              createXlsx([
                ['Pessoa', 'Semana 1', 'Semana 2'],
                ['Ana', 'Manhã', 'Tarde'],
                ['Bruno', 'Tarde', 'Manhã'],
              ]),
          },
        ],
      },
      { name: 'Modelos Antigos', description: 'Não use mais: ficam só para consulta' },
    ],
  },
  {
    name: 'Manuais',
    description: 'Para começar bem e tirar dúvidas do dia a dia',
    files: [
      {
        name: 'Manual de Boas-vindas.pdf',
        changedById: 3,
        changedDaysAgo: 90,
        generate: () => createPdf(handbook),
      },
      {
        name: 'Uso da Cozinha do 2º Andar.docx',
        description: 'Combinados de quem divide a geladeira',
        changedById: 2,
        changedDaysAgo: 25,
        generate: () =>
          createDocx(
            '# Cozinha do 2º andar\nEtiquete o que é seu. Sexta-feira, às 17h, a geladeira é esvaziada.',
          ),
      },
    ],
  },
  {
    name: 'Novo ERP',
    description: 'Cronograma, atas e treinamentos do projeto',
    group: 'Projeto Novo ERP',
    files: [
      {
        name: 'Cronograma da Implantação.xlsx',
        changedById: 2,
        changedDaysAgo: 4,
        generate: () =>
          createXlsx([
            ['Etapa', 'Início', 'Fim'],
            ['Migração de cadastros', '05/01', '23/01'],
            ['Treinamento das unidades', '26/01', '13/02'],
          ]),
      },
      {
        name: 'Ata da Última Reunião.docx',
        changedById: 12,
        changedDaysAgo: 2,
        generate: () => createDocx('# Ata\nDecidido: a virada acontece no primeiro fim de semana de março.'),
      },
    ],
  },
  { name: 'Pasta Pessoal', description: 'Minha pasta pessoal' },
];
