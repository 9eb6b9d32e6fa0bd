import Type, { type Static, type TObject } from 'typebox';
import type { FileTO } from '../../../src/records/records.ts';
import { toIsoDateInCompanyTime } from '../../clock.ts';
import { Nullable, Timestamp } from '../../schemas.ts';
import type { Person } from '../../seed/people.ts';
import { createRandomGenerator } from '../../seed/random.ts';

const Text = Type.String();
const RequiredText = Type.String({ minLength: 1 });
const Cpf = Type.String({ pattern: /^\d{11}$/ });

/** The personal data that HR stores. People can ask HR to change it. */
export const recordFields = {
  dadosPessoais: {
    primeiroNome: RequiredText,
    meioNome: Text,
    ultimoNome: RequiredText,
    cpf: Cpf,
    sexo: RequiredText,
    estadoCivil: RequiredText,
    grauInstrucao: RequiredText,
  },
  endereco: {
    tipoRua: RequiredText,
    rua: RequiredText,
    complemento: Text,
    tipoBairro: RequiredText,
    bairro: RequiredText,
    numero: RequiredText,
    cep: Type.String({ pattern: /^\d{8}$/ }),
    cidade: RequiredText,
    uf: RequiredText,
    pais: RequiredText,
  },
  rg: { numero: RequiredText, dataEmissao: Timestamp, orgaoEmissor: RequiredText, uf: RequiredText },
  tituloEleitor: {
    numero: RequiredText,
    zona: RequiredText,
    secaoEleitoral: RequiredText,
    dataEmissao: Timestamp,
    uf: RequiredText,
  },
  ctps: {
    numero: RequiredText,
    serie: RequiredText,
    dataEmissao: Timestamp,
    uf: RequiredText,
    cidade: RequiredText,
  },
  cnh: {
    numero: RequiredText,
    tipo: RequiredText,
    dataPrimeiraCnh: Timestamp,
    dataEmissao: Timestamp,
    dataValidade: Timestamp,
    orgaoEmissor: RequiredText,
    uf: RequiredText,
    cidade: RequiredText,
  },
  passaporte: { name: RequiredText, number: RequiredText, dateOfIssue: Timestamp, dueDate: Timestamp },
} as const;

export type RecordKind = keyof typeof recordFields;

export const dependentFields = {
  nome: RequiredText,
  cpf: Nullable(Type.Union([Cpf, Type.Literal('')])),
  sexo: RequiredText,
  grauParentesco: RequiredText,
  estadoCivil: RequiredText,
  universitario: Nullable(Type.Boolean()),
  dataNascimento: Nullable(Timestamp),
  dataCasamento: Nullable(Timestamp),
  localNascimento: Nullable(Text),
  cartorio: Nullable(Text),
  registro: Nullable(Text),
  livro: Nullable(Text),
  folha: Nullable(Text),
  numeroCartaoSus: Nullable(Text),
  numero: Nullable(Text),
  nomeMae: Nullable(Text),
} as const;

export interface Dependent extends Static<TObject<typeof dependentFields>> {
  id: number;
  dtInicio: string;
  files: readonly FileTO[];
  incluirPlanoSaude?: boolean | null;
  incluirPlanoOdonto?: boolean | null;
}

type HrRecords = { [Kind in RecordKind]?: Static<TObject<(typeof recordFields)[Kind]>> } & {
  dependentes: Dependent[];
};

const cities = [
  { cidade: 'Caxias do Sul', uf: 'RS', cep: '95020320' },
  { cidade: 'Bento Gonçalves', uf: 'RS', cep: '95700068' },
  { cidade: 'Jundiaí', uf: 'SP', cep: '13201005' },
  { cidade: 'Curitiba', uf: 'PR', cep: '80010010' },
];
const streets = [
  { tipoRua: 'RUA', rua: 'Os Dezoito do Forte', tipoBairro: 'BAIRRO', bairro: 'São Pelegrino' },
  { tipoRua: 'AVENIDA', rua: 'Júlio de Castilhos', tipoBairro: 'JARDIM', bairro: 'das Hortênsias' },
  { tipoRua: 'TRAVESSA', rua: 'Garibaldi', tipoBairro: 'VILA', bairro: 'Cristina' },
];

const recordsByPerson = new WeakMap<Person, HrRecords>();

/** Returns the person's HR records. The first call creates them. Later changes to the returned object are kept. */
export function getHrRecords(person: Person): HrRecords {
  let records = recordsByPerson.get(person);
  if (!records) recordsByPerson.set(person, (records = createExampleRecords(person)));
  return records;
}

const toTitleCase = (name: string) =>
  name.toLowerCase().replace(/(?<!\p{L})(?!d[aeo]s?(?!\p{L}))\p{L}/gu, (letter) => letter.toUpperCase());

function createExampleRecords(person: Person): HrRecords {
  const { id, cpf, rg, fullName, firstName, lastName, birthday, gender, motherFirstName } = person;
  const { number, pick } = createRandomGenerator(id * 37);
  const digits = (length: number) => Array.from({ length }, () => number(10)).join('');
  const year = Number(birthday.slice(0, 4));
  /** Returns the person's birthday some years later, in the format of HR's system. */
  const day = (years: number) => `${year + years}${birthday.slice(4)}T00:00:00-03:00`;
  const { cidade, uf, cep } = pick(cities);
  const isMarried = number(2) === 0;
  const dependent = (nome: string, grauParentesco: string, age: number) => ({
    nome: `${nome} ${lastName}`,
    cpf: '',
    sexo: /a$|Cris|Dani/.test(nome) ? 'Feminino' : 'Masculino',
    grauParentesco,
    estadoCivil: age ? 'Solteiro' : 'Casado',
    universitario: false,
    dataNascimento: day(age),
    dataCasamento: age ? null : day(20),
    localNascimento: cidade,
    nomeMae: age && gender === 'F' ? `${firstName} ${lastName}` : `${motherFirstName} ${lastName}`,
  });
  const family = [
    ...(isMarried ? [dependent(pick(['Alex', 'Dani', 'Noah', 'Cris']), 'Cônjuge', 0)] : []),
    ...['Lia', 'Bento', 'Clara']
      .slice(number(4))
      .map((name, i) => dependent(name, 'Filho(a) Válido', 27 + 2 * i))
      .filter(({ dataNascimento }) => dataNascimento.slice(0, 10) < toIsoDateInCompanyTime()),
  ];
  return {
    dadosPessoais: {
      primeiroNome: firstName,
      meioNome: toTitleCase(fullName.split(' ').slice(1, -1).join(' ')),
      ultimoNome: lastName,
      cpf,
      sexo: gender === 'F' ? 'Feminino' : 'Masculino',
      estadoCivil: isMarried ? 'Casado' : 'Solteiro',
      grauInstrucao: pick(['Ensino médio completo', 'Educação superior completo', 'Pós Grad. completo']),
    },
    endereco: {
      ...pick(streets),
      numero: String(1 + number(1900)),
      complemento: number(2) ? `AP ${100 + number(900)}` : '',
      cidade,
      uf,
      cep,
      pais: 'Brasil',
    },
    rg: { numero: rg, dataEmissao: day(16), orgaoEmissor: 'SSP', uf },
    cnh: number(4)
      ? {
          numero: digits(11),
          tipo: pick(['A', 'B', 'C', 'D']),
          dataPrimeiraCnh: day(19),
          dataEmissao: day(19),
          dataValidade: day(70),
          orgaoEmissor: 'DETRAN',
          uf,
          cidade,
        }
      : undefined,
    ctps: { numero: digits(7), serie: digits(4), dataEmissao: day(16), cidade, uf },
    tituloEleitor: {
      numero: digits(12),
      zona: digits(3),
      secaoEleitoral: digits(4),
      dataEmissao: day(18),
      uf,
    },
    passaporte: number(3)
      ? undefined
      : {
          name: `${firstName} ${lastName}`.slice(0, 20),
          number: `FX${digits(6)}`,
          dateOfIssue: day(20),
          dueDate: day(30),
        },
    dependentes: family.map((known, i) => ({
      ...known,
      id: id * 100 + i + 1,
      dtInicio: '2024-03-01T00:00:00-03:00',
      files: [],
    })),
  };
}
