import { addCpfCheckDigits } from '../../src/records/cpf.ts';
import type { BasicOperation, JobTitleTO } from '../../src/records/records.ts';
import { toIsoDateInCompanyTime } from '../clock.ts';
import { units } from './companies.ts';
import { createRandomGenerator } from './random.ts';

export interface Team {
  id: number;
  name: string;
  teamParentId?: number;
  managerId?: number;
}

/**
 * Everything that the company knows about an employee. Only some of it is visible to others, see `Company.toUserTO`.
 */
export interface Person {
  id: number;
  /** The name to sign in with. Mentions use it after an "@". */
  username: string;
  password: string;
  name: string;
  fullName: string;
  firstName: string;
  lastName: string;
  email: string;
  cpf: string;
  rg: string;
  externalCode: string;
  mobilePhone: string;
  /** "YYYY-MM-DD" */
  birthday: string;
  motherFirstName: string;
  gender: 'F' | 'M';
  jobTitle: string;
  companyId: number;
  unitId: number;
  department: string;
  teamId: number;
  active: boolean;
  administrator: boolean;
  operations: BasicOperation[];
  preferredLocale?: string;
  /** The address of an uploaded photo. Without it, the app shows a drawn portrait. */
  photo?: string;
}

interface Branch {
  name: string;
  teams?: Branch[];
}

const createTeamsFromNames = (...names: string[]): Branch[] => names.map((name) => ({ name }));

const areas: (Required<Branch> & { jobs: string[] })[] = [
  {
    name: 'Tecnologia',
    teams: [
      { name: 'Sistemas', teams: createTeamsFromNames('Aplicativos', 'Integrações') },
      { name: 'Infraestrutura', teams: createTeamsFromNames('Suporte', 'Redes') },
      ...createTeamsFromNames('Dados'),
    ],
    jobs: ['ANALISTA DE TI', 'DESENVOLVEDOR DE SISTEMAS', 'TÉCNICO DE SUPORTE'],
  },
  {
    name: 'Recursos Humanos',
    teams: createTeamsFromNames('Recrutamento', 'Departamento Pessoal', 'Treinamento'),
    jobs: ['ANALISTA DE RH', 'ASSISTENTE DE DP', 'PSICÓLOGO ORGANIZACIONAL'],
  },
  {
    name: 'Produção',
    teams: [
      {
        name: 'Linha de Massas',
        teams: [
          ...createTeamsFromNames('Massas: Manhã'),
          { name: 'Massas: Noite', teams: createTeamsFromNames('Empacotamento Noturno') },
        ],
      },
      { name: 'Linha de Molhos', teams: createTeamsFromNames('Cozimento', 'Envase') },
      ...createTeamsFromNames('Manutenção', 'Qualidade'),
    ],
    jobs: ['OPERADOR DE PRODUÇÃO', 'TÉCNICO DE ALIMENTOS', 'MECÂNICO INDUSTRIAL', 'LÍDER DE LINHA'],
  },
  {
    name: 'Comercial',
    teams: createTeamsFromNames('Vendas Serra', 'Vendas Sudeste', 'Marketing'),
    jobs: ['CONSULTOR DE VENDAS', 'ANALISTA DE MARKETING', 'PROMOTOR DE VENDAS'],
  },
  {
    name: 'Logística',
    teams: [
      { name: 'Armazém', teams: createTeamsFromNames('Recebimento', 'Expedição') },
      ...createTeamsFromNames('Transportes'),
    ],
    jobs: ['CONFERENTE', 'MOTORISTA', 'ANALISTA DE LOGÍSTICA'],
  },
  {
    name: 'Finanças',
    teams: createTeamsFromNames('Contabilidade', 'Tesouraria'),
    jobs: ['ANALISTA CONTÁBIL', 'ANALISTA FINANCEIRO'],
  },
];

const teamsWithoutManager = ['Infraestrutura', 'Tesouraria'];

const women =
  'Ana Beatriz Camila Daniela Eduarda Fernanda Gabriela Helena Isabela Juliana Larissa Letícia Luana Mariana Natália Patrícia Priscila Rafaela Renata Sandra Simone Tatiane Vanessa Érica'.split(
    ' ',
  );
const men =
  'André Bruno Caio Diego Eduardo Felipe Gabriel Gustavo Henrique Igor João José Leonardo Lucas Marcelo Mateus Otávio Paulo Rafael Ricardo Rodrigo Thiago Vinícius William'.split(
    ' ',
  );
const surnames =
  'Almeida Araújo Barbosa Cardoso Carvalho Castro Costa Dias Duarte Farias Ferreira Gomes Gonçalves Lima Lopes Machado Marques Martins Mendes Monteiro Moreira Nascimento Nogueira Nunes Oliveira Pereira Pinto Ramos Ribeiro Rocha Rodrigues Santana Silva Silveira Soares Souza Teixeira Vieira'.split(
    ' ',
  );

const managerOperations: BasicOperation[] = [
  'MANAGER_NUVRA',
  'MANAGER_WORKGROUP',
  'MANAGER_NEWS',
  'MANAGER_BLOG',
  'POD_BLOG_MANAGER_BLOG_POST',
  'MANAGER_VIDEO',
  'MANAGER_PHOTOBOOK',
  'MANAGER_WIKI',
  'MANAGER_FOLDER',
  'MANAGER_POLL',
  'MANAGER_SERVICE_CATEGORY',
  'MANAGER_EVENTS',
  'MANAGER_EXPERTISE',
  'MANAGER_CONTACTUS',
  'MANAGER_JOB_OPPORTUNITY',
];

/** Developers can sign in as these users to try the app. Everybody in the company has the password `DEMO_PASSWORD`. */
export const demoUsers = {
  ordinary: 'ana.souza',
  manager: 'bruno.lima',
  administrator: 'carla.mendes',
} as const;

export const DEMO_PASSWORD = 'intranet';

const demoPeople = [
  { id: 1, firstName: 'Ana', lastName: 'Souza', gender: 'F', jobTitle: 'ANALISTA DE TI', area: 0 },
  { id: 2, firstName: 'Bruno', lastName: 'Lima', gender: 'M', jobTitle: 'GERENTE DE TI', area: 0 },
  { id: 3, firstName: 'Carla', lastName: 'Mendes', gender: 'F', jobTitle: 'DIRETORA DE RH', area: 1 },
] as const;

/** The file of the person's drawn portrait. There are sixty for women and sixty for men. */
export const getPortraitFileName = ({ id, gender }: Person): string =>
  `${gender.toLowerCase()}${(id - 1) % 60}.jpg`;

export const toLowerCaseWithoutAccents = (text: string): string =>
  text.normalize('NFD').replace(/\p{M}/gu, '').toLowerCase();

/** The ids of people whose birthday is today. */
const birthdayPersonIds = [12, 57, 101, 188];

export function createExamplePeople(): { people: Person[]; teams: Team[]; jobTitles: JobTitleTO[] } {
  const { pick, number } = createRandomGenerator(7);
  const teams: Team[] = [{ id: 1, name: 'Diretoria' }];
  /** Creates a team and all teams below it, and returns them. */
  const found = ({ name, teams: below = [] }: Branch, teamParentId: number): Team[] => {
    const team: Team = { id: teams.length + 1, name, teamParentId };
    teams.push(team);
    return [team, ...below.flatMap((branch) => found(branch, team.id))];
  };
  const areaTeams = areas.map((area) => found(area, 1));

  const employers = [...new Set(units.map(({ companyId }) => companyId))];
  const workplace = (id: number) => {
    const companyId = id <= 3 ? employers[0] : pick(employers);
    return { companyId, unitId: pick(units.filter((unit) => unit.companyId === companyId)).id };
  };

  const usernames = new Set<string>();
  const digits = (length: number) => Array.from({ length }, () => number(10)).join('');
  const people = Array.from({ length: 320 }, (_, i): Person => {
    const id = i + 1;
    const someone = demoPeople[i];
    const gender = someone?.gender ?? pick(['F', 'M'] as const);
    const firstName = someone?.firstName ?? pick(gender === 'F' ? women : men);
    const middleName = pick(surnames);
    const lastName = someone?.lastName ?? pick(surnames.filter((name) => name !== middleName));
    const area = someone?.area ?? number(areas.length);
    const jobTitle = someone?.jobTitle ?? pick(areas[area].jobs);
    let username = toLowerCaseWithoutAccents(`${firstName}.${lastName}`);
    if (usernames.has(username)) username += id;
    usernames.add(username);
    const birthday = `${1962 + number(42)}-${String(1 + number(12)).padStart(2, '0')}-${String(1 + number(28)).padStart(2, '0')}`;
    return {
      id,
      username,
      password: DEMO_PASSWORD,
      name: `${firstName} ${lastName}`.toUpperCase(),
      fullName: `${firstName} ${middleName} de ${lastName}`.toUpperCase(),
      firstName,
      lastName,
      email: `${username}@serraclara.example`,
      cpf: addCpfCheckDigits(digits(11).slice(0, 9)),
      rg: digits(9).slice(1),
      externalCode: String(10_000 + id),
      mobilePhone: `5554${digits(9)}`,
      birthday: birthdayPersonIds.includes(id) ? `1988${toIsoDateInCompanyTime().slice(4)}` : birthday,
      motherFirstName: pick(women),
      gender,
      jobTitle,
      ...workplace(id),
      department: areas[area].name,
      teamId: (id === 2 ? areaTeams[area][0] : pick(areaTeams[area].slice(1))).id,
      active: true,
      administrator: id === 3,
      operations: id === 2 ? managerOperations : [],
    };
  });

  for (const team of teams) {
    if (teamsWithoutManager.includes(team.name)) continue;
    const members = people.filter(({ teamId, id }) => teamId === team.id && id > 1);
    const area = areaTeams.findIndex((teams) => teams.includes(team));
    const colleagues = people.filter(({ department }) => department === areas[area]?.name);
    team.managerId = (members[0] ?? colleagues[0] ?? people[2]).id;
  }
  teams[0].managerId = 3;
  // The demo manager leads the team of the demo employee, so that developers can try both sides of a request.
  const ownTeam = teams.find(({ id }) => id === people[0].teamId);
  if (ownTeam) ownTeam.managerId = 2;

  const jobTitles = [...new Set(people.map(({ jobTitle }) => jobTitle))]
    .sort()
    .map((name, i) => ({ id: i + 1, name }));
  return { people, teams, jobTitles };
}
