import type { CompanyDepartmentTO, CompanyTO } from '../../src/records/records.ts';

export interface Unit extends CompanyDepartmentTO {
  companyId: number;
}

export const companies: CompanyTO[] = [
  {
    id: 1,
    name: 'Serra Clara Alimentos',
    logo: 'alimentos',
    description:
      '<p>Produz <b>massas, molhos e conservas</b> desde 1968, em três fábricas no Sul e no Sudeste.</p><p>Foi aqui que tudo começou: uma cozinha, duas irmãs e a receita de molho que ainda usamos.</p>',
    webSite: 'https://alimentos.example.com',
  },
  {
    id: 2,
    name: 'Serra Clara Logística',
    logo: 'logistica',
    description:
      '<p>Armazéns e entregas para todo o grupo e para outras empresas da região.</p><ul><li>140 caminhões</li><li>6 centros de distribuição</li></ul>',
    webSite: 'https://logistica.example.com',
  },
  {
    id: 3,
    name: 'Serra Clara Varejo',
    logo: 'varejo',
    description: '<p>Vinte e duas lojas de bairro, abertas todos os dias.</p>',
    webSite: 'https://varejo.example.com',
  },
  {
    id: 4,
    name: 'Moinho Bela Vista',
    logo: 'moinho',
    description: '<p>Farinhas de trigo e de milho, moídas a 12 km dos produtores.</p>',
  },
  {
    id: 5,
    name: 'Laticínios Campo Novo',
    logo: 'laticinios',
    description: '<p>Leite, queijos e iogurtes de 300 famílias cooperadas.</p>',
    webSite: 'https://laticinios.example.com',
  },
  {
    id: 6,
    name: 'Café Alto da Mata',
    logo: 'cafe',
    description: '<p>Cafés especiais torrados toda semana. Colegas têm <b>30% de desconto</b>.</p>',
    webSite: 'https://cafe.example.com',
  },
  { id: 7, name: 'Sucos Pomar do Vale', logo: 'sucos', description: '<p>Sucos integrais, sem açúcar.</p>' },
  {
    id: 8,
    name: 'Embalagens Araucária',
    logo: 'embalagens',
    description: '<p>Caixas e potes feitos de papel reciclado.</p>',
  },
  {
    id: 9,
    name: 'Vento Claro Energia',
    logo: 'energia',
    description: '<p>Gera com o vento 80% da energia que nossas fábricas consomem.</p>',
  },
  { id: 10, name: 'Granja Esperança', logo: 'granja' },
  {
    id: 11,
    name: 'Azeites Monte Verde',
    logo: 'azeites',
    description: '<p>Azeite extravirgem da Serra da Mantiqueira, colhido à mão.</p>',
  },
  {
    id: 12,
    name: 'Padarias da Praça',
    logo: 'padarias',
    description: '<p>Pão quente às seis da manhã, em quatro cidades.</p>',
  },
  {
    id: 13,
    name: 'Serra Clara Tecnologia',
    logo: 'tecnologia',
    description: '<p>Cuida dos sistemas do grupo, deste aplicativo também.</p>',
  },
  {
    id: 14,
    name: 'Instituto Serra Clara',
    logo: 'instituto',
    description: '<p>Bolsas de estudo, hortas escolares e voluntariado.</p>',
    webSite: 'https://instituto.example.com',
  },
];

const places: Record<number, [state: string, names: string[]][]> = {
  1: [
    ['RS', ['Matriz Caxias', 'Fábrica Bento Gonçalves', 'Fábrica Garibaldi', 'Cozinha Experimental']],
    ['SP', ['Fábrica Jundiaí', 'Escritório Paulista']],
    ['SC', ['Escritório Joinville']],
  ],
  2: [
    ['RS', ['Armazém Caxias', 'Armazém Pelotas']],
    ['SP', ['Centro de Distribuição Jundiaí', 'Centro de Distribuição Campinas']],
    ['PR', ['Armazém Curitiba', 'Armazém Londrina']],
  ],
  3: [
    [
      'RS',
      'Centro,Pelegrino,Lourdes,Exposição,Cruzeiro,Floresta,Panazzolo,Kayser,Santa Catarina,Desvio Rizzo,Serrano,Galópolis'
        .split(',')
        .map((place) => `Loja ${place}`),
    ],
    [
      'SP',
      'Pinheiros,Vila Mariana,Mooca,Tatuapé,Santana,Lapa,Butantã,Saúde,Ipiranga,Perdizes'
        .split(',')
        .map((place) => `Loja ${place}`),
    ],
  ],
  4: [['RS', ['Moinho Antônio Prado', 'Silos Vacaria']]],
  5: [['MG', ['Queijaria Canastra', 'Usina Passos', 'Posto de Coleta Piumhi']]],
  6: [['MG', ['Torrefação Varginha', 'Fazenda Alto da Mata']]],
  7: [['SP', ['Fábrica Valinhos']]],
  8: [['PR', ['Fábrica Guarapuava', 'Reciclagem Ponta Grossa']]],
  9: [['RS', ['Parque Eólico Osório']]],
  10: [['SC', ['Granja Concórdia']]],
  11: [['MG', ['Lagar Mantiqueira']]],
  12: [['RS', ['Padaria Gramado', 'Padaria Canela', 'Padaria Farroupilha', 'Padaria Flores da Cunha']]],
  13: [['RS', ['Escritório Caxias']]],
};

/** The places where people work. */
export const units: Unit[] = Object.entries(places)
  .flatMap(([companyId, states]) =>
    states.flatMap(([state, names]) =>
      names.map((departmentName) => ({ companyId: Number(companyId), state, departmentName })),
    ),
  )
  .map((unit, i) => ({ id: i + 1, erpCode: String(1001 + i), ...unit }));
