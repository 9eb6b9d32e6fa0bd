import type { FullUserTO } from '../../../src/pages/people/records.ts';
import { interests } from '../../seed/keywords.ts';
import type { Person } from '../../seed/people.ts';
import { random } from '../../seed/random.ts';

/** What people tell of themselves, and what HR keeps of them. */
export type Profile = Omit<FullUserTO, 'id'> & { countryCode?: string };

const covers = ['serra', 'horta', 'fabrica', 'massa', 'loja', 'caminhao'];
const summaries = [
  '<p>Cheguei como <b>jovem aprendiz</b> e nunca mais quis sair. Nas horas vagas, cuido da horta e de dois cachorros.</p>',
  '<p>Gosto de resolver problema difícil com gente boa por perto. Pode me chamar!</p><ul><li>Mentoria às quintas</li><li>Plantão de dúvidas no café</li></ul>',
  '<p>Mãos na massa desde 2009. Pergunte-me sobre o <i>molho da casa</i>.</p>',
  '',
];
const cities = [
  { cidade: 'Caxias do Sul', uf: 'RS', cep: '95020320', state: 'Rio Grande do Sul' },
  { cidade: 'Bento Gonçalves', uf: 'RS', cep: '95700068', state: 'Rio Grande do Sul' },
  { cidade: 'Jundiaí', uf: 'SP', cep: '13201005', state: 'São Paulo' },
  { cidade: 'Curitiba', uf: 'PR', cep: '80010010', state: 'Paraná' },
];
const streets = [
  { tipoRua: 'RUA', rua: 'Os Dezoito do Forte', tipoBairro: 'BAIRRO', bairro: 'São Pelegrino' },
  { tipoRua: 'AVENIDA', rua: 'Júlio de Castilhos', tipoBairro: 'JARDIM', bairro: 'das Hortênsias' },
  { tipoRua: 'TRAVESSA', rua: 'Garibaldi', tipoBairro: 'VILA', bairro: 'Cristina' },
];

const profiles = new WeakMap<Person, Profile>();

/** The person's profile, always the same one: whoever changes it changes it for good. */
export function profileOf(person: Person): Profile {
  let profile = profiles.get(person);
  if (!profile) profiles.set(person, (profile = seedProfile(person)));
  return profile;
}

function seedProfile({
  id,
  cpf,
  rg,
  fullName,
  lastName,
  birthday,
  gender,
  motherFirstName,
}: Person): Profile {
  const { number, pick } = random(id * 31);
  const digits = (length: number) => Array.from({ length }, () => number(10)).join('');
  /** A day some years after the person was born, as HR writes it. */
  const day = (years: number) => `${Number(birthday.slice(0, 4)) + years}${birthday.slice(4)}T00:00:00-03:00`;
  const city = pick(cities);
  const street = pick(streets);
  const houseNumber = String(1 + number(1900));
  const isMarried = number(2) === 0;
  const keywords = interests.filter(() => number(4) === 0);
  return {
    middleName: fullName.split(' ')[1].replace(/(?<=.)./g, (letter) => letter.toLowerCase()),
    photoBackgroundS3: `/media/nuvra/${pick(covers)}-720.jpg`,
    telephoneNumber: `(54) 3${digits(3)}-${digits(4)}`,
    telephone_extension: number(3) ? digits(4) : undefined,
    description: pick(summaries),
    keywords,
    allergies: '',
    smoker: false,
    hasSnoring: false,
    country: 'Brasil',
    countryCode: 'BR',
    state: city.state,
    city: city.cidade,
    zipCode: city.cep,
    streetAddress: `${street.tipoRua} ${street.rua}, ${houseNumber}`,
    emergencyContactName: `${motherFirstName} ${lastName}`,
    emergencyContactPhone: `(54) 9${digits(4)}-${digits(4)}`,
    emergencyContactKinship: 'Mãe',
    erpDadosPessoais: {
      estadoCivil: isMarried ? 'Casado' : 'Solteiro',
      sexo: gender === 'F' ? 'Feminino' : 'Masculino',
      grauInstrucao: pick(['Ensino médio completo', 'Superior completo', 'Pós-graduação']),
      cpf,
    },
    erpEndereco: {
      ...street,
      numero: houseNumber,
      complemento: number(2) ? `AP ${100 + number(900)}` : undefined,
      cidade: city.cidade,
      uf: city.uf,
      cep: city.cep,
    },
    erpRg: { numero: rg, dataEmissao: day(16), orgaoEmissor: 'SSP', uf: city.uf },
    erpCnh:
      number(4) === 0
        ? undefined
        : {
            numero: digits(11),
            tipo: pick(['A', 'B', 'C', 'D']),
            dataEmissao: day(19),
            dataValidade: day(70),
            orgaoEmissor: 'DETRAN',
            uf: city.uf,
          },
    erpCtps: {
      numero: digits(7),
      serie: digits(4),
      dataEmissao: day(16),
      cidade: city.cidade,
      uf: city.uf,
    },
    erpTituloEleitor: {
      numero: digits(12),
      zona: digits(3),
      secaoEleitoral: digits(4),
      dataEmissao: day(18),
      uf: city.uf,
    },
    erpPassaporte: number(3)
      ? undefined
      : { numero: `FX${digits(6)}`, dataEmissao: day(25), dataValidade: day(35) },
    erpDependentes: [
      ...(isMarried
        ? [{ nome: `${pick(['Alex', 'Dani', 'Noah', 'Cris'])} ${lastName}`, grauParentesco: 'Cônjuge' }]
        : []),
      ...['Lia', 'Bento', 'Clara']
        .slice(number(4))
        .map((name) => ({ nome: `${name} ${lastName}`, grauParentesco: 'Filho(a) Válido' })),
    ],
  };
}
