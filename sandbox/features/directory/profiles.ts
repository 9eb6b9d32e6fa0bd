import type { FullUserTO } from '../../../src/pages/people/records.ts';
import { interests } from '../../seed/keywords.ts';
import type { Person } from '../../seed/people.ts';
import { createRandomGenerator } from '../../seed/random.ts';
import { getHrRecords } from '../hr-records/records.ts';

/** The part of a profile that its owner fills in. */
export type Profile = Omit<FullUserTO, 'id'> & { countryCode?: string };

const coverPictures = ['serra', 'horta', 'fabrica', 'massa', 'loja', 'caminhao'];
const summaries = [
  '<p>Cheguei como <b>jovem aprendiz</b> e nunca mais quis sair. Nas horas vagas, cuido da horta e de dois cachorros.</p>',
  '<p>Gosto de resolver problema difícil com gente boa por perto. Pode me chamar!</p><ul><li>Mentoria às quintas</li><li>Plantão de dúvidas no café</li></ul>',
  '<p>Mãos na massa desde 2009. Pergunte-me sobre o <i>molho da casa</i>.</p>',
  '',
];
const states: Record<string, string> = { PR: 'Paraná', RS: 'Rio Grande do Sul', SP: 'São Paulo' };

const profiles = new WeakMap<Person, Profile>();

/** Returns the person's profile, which is created once and can be changed. */
export function getProfile(person: Person): Profile {
  let profile = profiles.get(person);
  if (!profile) profiles.set(person, (profile = createExampleProfile(person)));
  return profile;
}

/** New people begin with an empty profile. */
export const createEmptyProfile = (person: Person) =>
  profiles.set(person, { keywords: [], country: 'Brasil', countryCode: 'BR' });

function createExampleProfile(person: Person): Profile {
  const { id, lastName, motherFirstName } = person;
  const { number, pick } = createRandomGenerator(id * 31);
  const digits = (length: number) => Array.from({ length }, () => number(10)).join('');
  const { dadosPessoais, endereco } = getHrRecords(person);
  return {
    middleName: dadosPessoais?.meioNome ?? undefined,
    photoBackgroundS3: `/media/nuvra/${pick(coverPictures)}-720.jpg`,
    telephoneNumber: `(54) 3${digits(3)}-${digits(4)}`,
    telephone_extension: number(3) ? digits(4) : undefined,
    description: pick(summaries),
    keywords: interests.filter(() => number(4) === 0),
    allergies: '',
    smoker: false,
    hasSnoring: false,
    country: 'Brasil',
    countryCode: 'BR',
    state: states[endereco?.uf ?? ''],
    city: endereco?.cidade,
    zipCode: endereco?.cep,
    streetAddress: `${endereco?.tipoRua} ${endereco?.rua}, ${endereco?.numero}`,
    emergencyContactName: `${motherFirstName} ${lastName}`,
    emergencyContactPhone: `(54) 9${digits(4)}-${digits(4)}`,
    emergencyContactKinship: 'Mãe',
  };
}
