import type {
  BasicOperation,
  CompanyTO,
  ConfigurationTO,
  DepartmentTO,
  FileTO,
  JobTitleTO,
  KeywordTO,
  LoggedUserMobileTO,
  TargetAudienceTO,
  UserTO,
} from '../src/records/records.ts';
import { Refusal } from './family.ts';
import { companies, type Unit, units } from './seed/companies.ts';
import { type Group, seedGroups } from './seed/groups.ts';
import { interests } from './seed/keywords.ts';
import { type Person, picture, plain, seedPeople, type Team } from './seed/people.ts';

export interface CompanyOptions {
  /** People sign themselves up and create organisation entries. */
  community?: boolean;
  /** The app is new there: everybody still has the welcome slides before them. */
  welcome?: boolean;
}

/** The company that the sandbox plays: its people and its organisation. Each path family keeps what is its own. */
export class Company {
  /** Where the sandbox is reached; known once it listens. */
  origin = '';
  readonly companies = companies.map((company) => ({ ...company }));
  readonly units = units.map((unit) => ({ ...unit }));
  readonly people: Person[];
  readonly teams: Team[];
  readonly jobTitles: JobTitleTO[];
  readonly departments: DepartmentTO[];
  /** Work groups; who belongs to one decides who sees what is in it. */
  readonly groups: Group[];
  readonly keywords: KeywordTO[];
  readonly configuration: ConfigurationTO;
  readonly welcome: boolean;

  constructor({ community = false, welcome = false }: CompanyOptions = {}) {
    this.welcome = welcome;
    const { people, teams, jobTitles } = seedPeople();
    this.people = people;
    this.teams = teams;
    this.jobTitles = jobTitles;
    this.departments = [...new Set(people.map(({ department }) => department))].map((name, i) => ({
      id: i + 1,
      name,
    }));
    this.groups = seedGroups(people);
    const keywords = [...interests, ...this.groups.flatMap(({ keywords }) => keywords)];
    this.keywords = [...new Map(keywords.map((keyword) => [keyword.id, keyword])).values()].sort(
      (one, other) => one.name.localeCompare(other.name, 'pt'),
    );
    this.configuration = {
      tenantId: 1,
      title: 'Serra Clara',
      community,
      mobileSwatch: 'blue',
      phLoginPT: 'Usuário, e-mail ou CPF',
      phLoginEN: 'User name, e-mail or CPF',
      phLoginES: 'Usuario, correo o CPF',
      welcomeLoginPT: 'Bem-vindo à Serra Clara: tudo o que acontece na empresa, em um só lugar.',
      welcomeLoginEN: 'Welcome to Serra Clara: all that happens in the company, in one place.',
      welcomeLoginES: 'Bienvenido a Serra Clara: todo lo que pasa en la empresa, en un solo lugar.',
      // Who signed up alone has given no such data.
      forgotFields: community ? [] : ['DATA_NASCIMENTO', 'CPF'],
      forgotFieldsString: community ? '' : 'DATA_NASCIMENTO,CPF',
      appId: 'sandbox',
      profileEditable: true,
      erpIntegration: true,
      externalCodeLabel: 'Matrícula',
      isCpfRequired: true,
      showBirthday: true,
      favoriteEvents: true,
      abonoControlInTimecard: true,
    };
  }

  person(id: number): Person | undefined {
    return this.people.find((person) => person.id === id);
  }

  group(id: number): Group | undefined {
    return this.groups.find((group) => group.id === id);
  }

  groupNamed(name?: string): Group | undefined {
    return this.groups.find((group) => group.name === name);
  }

  /** By the user name. */
  named(username: string): Person {
    const person = this.people.find((person) => person.username === username);
    if (!person) throw new Refusal(400, `Nobody is called "${username}"`);
    return person;
  }

  keywordsNamed(names: readonly string[] = []): KeywordTO[] {
    return this.keywords.filter(({ name }) => names.includes(name));
  }

  /** The company's own records of keywords that somebody has sent. */
  keywordsOf(sent: readonly Pick<KeywordTO, 'id'>[]): KeywordTO[] {
    return this.keywords.filter(({ id }) => sent.some((keyword) => keyword.id === id));
  }

  /** Whether nobody else has the address. */
  isFreeEmail(address: string, owner?: Person): boolean {
    return this.people.every(
      (person) => person === owner || person.email.toLowerCase() !== address.toLowerCase(),
    );
  }

  /** Whether the person belongs to the group; what is in no group is for everybody. */
  isMember({ id }: Person, groupId?: number): boolean {
    return groupId === undefined || (this.group(groupId)?.memberIds.has(id) ?? false);
  }

  requireMember(person: Person, groupId?: number): void {
    if (!this.isMember(person, groupId)) throw new Refusal(403, 'Você não faz parte do grupo');
  }

  requireManager(person: Person, operation: BasicOperation): void {
    if (!this.isManager(person, operation)) throw new Refusal(403, 'Sem permissão');
  }

  /** Whether the person manages what the code stands for. */
  isManager({ administrator, operations }: Person, operation: BasicOperation): boolean {
    return administrator || operations.includes(operation);
  }

  /** Whether the person belongs to the audience of a publication. */
  isAddressed(person: Person, audience: readonly Pick<TargetAudienceTO, 'id' | 'type'>[]): boolean {
    return audience.some(({ id, type }) => {
      switch (type) {
        case 'COMPANY':
          return person.companyId === id;
        case 'TEAM':
          return person.teamId === id;
        case 'JOB_TITLE':
          return this.jobTitles.some((title) => title.id === id && title.name === person.jobTitle);
        case 'WORK_GROUP':
          return this.isMember(person, id);
        default:
          return type === 'USER' && person.id === id;
      }
    });
  }

  /** Who decides on what the person asks for: whoever leads their team, or the next one above it. */
  leaderOf({ id, teamId }: Person): Person | undefined {
    let team = this.teams.find((team) => team.id === teamId);
    while (team && (!team.managerId || team.managerId === id)) {
      const { teamParentId } = team;
      team = this.teams.find((team) => team.id === teamParentId);
    }
    return team && this.person(team.managerId ?? 0);
  }

  ledBy(leader: Person): Person[] {
    return this.people.filter((person) => person.active && this.leaderOf(person) === leader);
  }

  unit({ unitId }: Person): Unit | undefined {
    return this.units.find(({ id }) => id === unitId);
  }

  /** Active people by parts of their name, department and staff number, in any order and without accents. */
  search(text: string): Person[] {
    const words = plain(text).split(/\s+/);
    return this.people.filter(({ active, name, fullName, department, externalCode }) => {
      const known = plain(`${name} ${fullName} ${department} ${externalCode}`);
      return active && words.every((word) => known.includes(word));
    });
  }

  /** The whole address of what the sandbox itself keeps, such as "/media/logo.svg"; others stay as they are. */
  address(url: string): string {
    return url.startsWith('/') ? this.origin + url : url;
  }

  /** A stored file with its whole addresses. */
  fileTO(file: FileTO): FileTO {
    const address = (url?: string) => url && this.address(url);
    return {
      ...file,
      path: address(file.path),
      url: address(file.url),
      secureS3Url: address(file.secureS3Url),
      s3FileName: address(file.s3FileName),
      mimeTypeIcon: address(file.mimeTypeIcon),
      // A clip has its still picture there.
      description: address(file.description),
    };
  }

  companyTOs(): CompanyTO[] {
    return this.companies.map((company) => ({
      ...company,
      logo: company.logo && `${this.origin}/media/companies/${company.logo}.svg`,
    }));
  }

  photo(person: Person): string {
    return this.address(person.photo ?? `/media/medium/${picture(person)}`);
  }

  /** What everybody may see of a colleague. */
  userTO(person: Person): UserTO {
    return {
      id: person.id,
      name: person.name,
      fullName: person.fullName,
      firstName: person.firstName,
      lastName: person.lastName,
      photoS3: this.photo(person),
      jobTitle: person.jobTitle,
      company: this.companies.find(({ id }) => id === person.companyId)?.name,
      companyDepartment: this.unit(person)?.departmentName,
      department: person.department,
      team: this.teams.find(({ id }) => id === person.teamId)?.name,
    };
  }

  userTOs(ids: Iterable<number>): UserTO[] {
    return [...ids].flatMap((id) => {
      const person = this.person(id);
      return person ? [this.userTO(person)] : [];
    });
  }

  /** Whoever wrote a publication, by the name that people use. */
  authorTO(id: number): UserTO | undefined {
    const person = this.person(id);
    return person && { ...this.userTO(person), name: `${person.firstName} ${person.lastName}` };
  }

  /** The group that something belongs to. */
  groupTO(id?: number): { id: number; name: string } | undefined {
    const group = this.groups.find((group) => group.id === id);
    return group && { id: group.id, name: group.name };
  }

  /** What the signed-in user sees of themselves. */
  loggedUserTO(person: Person): LoggedUserMobileTO {
    const unit = this.unit(person);
    const { id, name, fullName, email, externalCode, cpf, jobTitle, administrator, gender, companyId } =
      person;
    return {
      id,
      name,
      fullName,
      email,
      externalCode,
      cpf,
      photoS3: this.photo(person),
      jobTitle,
      preferredLocale: person.preferredLocale,
      administrator,
      gender,
      companyId,
      companyDepartmentTO: unit && { id: unit.id, name: unit.departmentName, state: unit.state },
    };
  }
}
