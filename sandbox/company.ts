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
import { HttpError } from './feature.ts';
import { companies, type Unit, units } from './seed/companies.ts';
import { type Group, seedGroups } from './seed/groups.ts';
import { interests } from './seed/keywords.ts';
import { type Person, seedPeople, type Team, toPictureName, toSearchText } from './seed/people.ts';

export interface CompanyOptions {
  /** People sign themselves up and create organisation entries. */
  community?: boolean;
  /** The app is new there: everybody still has the welcome slides before them. */
  welcome?: boolean;
}

/** The company that the sandbox plays: its people and its organisation. Each feature keeps its own data. */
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

  findPerson(id: number): Person | undefined {
    return this.people.find((person) => person.id === id);
  }

  findGroup(id: number): Group | undefined {
    return this.groups.find((group) => group.id === id);
  }

  findGroupByName(name?: string): Group | undefined {
    return this.groups.find((group) => group.name === name);
  }

  /** By the user name. */
  getByUsername(username: string): Person {
    const person = this.people.find((person) => person.username === username);
    if (!person) throw new HttpError(400, `Nobody is called "${username}"`);
    return person;
  }

  findKeywordsByName(names: readonly string[] = []): KeywordTO[] {
    return this.keywords.filter(({ name }) => names.includes(name));
  }

  /** The company's own records of keywords that somebody has sent. */
  findKeywords(sent: readonly Pick<KeywordTO, 'id'>[]): KeywordTO[] {
    return this.keywords.filter(({ id }) => sent.some((keyword) => keyword.id === id));
  }

  /** Whether nobody else has the address. */
  isEmailAvailable(address: string, owner?: Person): boolean {
    return this.people.every(
      (person) => person === owner || person.email.toLowerCase() !== address.toLowerCase(),
    );
  }

  /** Whether the person belongs to the group; what is in no group is for everybody. */
  isMember({ id }: Person, groupId?: number): boolean {
    return groupId === undefined || (this.findGroup(groupId)?.memberIds.has(id) ?? false);
  }

  requireMember(person: Person, groupId?: number): void {
    if (!this.isMember(person, groupId)) throw new HttpError(403, 'Você não faz parte do grupo');
  }

  requireManager(person: Person, operation: BasicOperation): void {
    if (!this.isManager(person, operation)) throw new HttpError(403, 'Sem permissão');
  }

  /** Whether the person manages what the code stands for. */
  isManager({ administrator, operations }: Person, operation: BasicOperation): boolean {
    return administrator || operations.includes(operation);
  }

  /** Whether the person belongs to the audience of a publication. */
  isInAudience(person: Person, audience: readonly Pick<TargetAudienceTO, 'id' | 'type'>[]): boolean {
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
  findLeader({ id, teamId }: Person): Person | undefined {
    let team = this.teams.find((team) => team.id === teamId);
    while (team && (!team.managerId || team.managerId === id)) {
      const { teamParentId } = team;
      team = this.teams.find((team) => team.id === teamParentId);
    }
    return team && this.findPerson(team.managerId ?? 0);
  }

  listLedPeople(leader: Person): Person[] {
    return this.people.filter((person) => person.active && this.findLeader(person) === leader);
  }

  findUnit({ unitId }: Person): Unit | undefined {
    return this.units.find(({ id }) => id === unitId);
  }

  /** Active people by parts of their name, department and staff number, in any order and without accents. */
  searchPeople(text: string): Person[] {
    const words = toSearchText(text).split(/\s+/);
    return this.people.filter(({ active, name, fullName, department, externalCode }) => {
      const known = toSearchText(`${name} ${fullName} ${department} ${externalCode}`);
      return active && words.every((word) => known.includes(word));
    });
  }

  /** The whole address of what the sandbox itself keeps, such as "/media/logo.svg"; others stay as they are. */
  toAbsoluteUrl(url: string): string {
    return url.startsWith('/') ? this.origin + url : url;
  }

  /** A stored file with its whole addresses. */
  toFileTO(file: FileTO): FileTO {
    const address = (url?: string) => url && this.toAbsoluteUrl(url);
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

  toCompanyTOs(): CompanyTO[] {
    return this.companies.map((company) => ({
      ...company,
      logo: company.logo && `${this.origin}/media/companies/${company.logo}.svg`,
    }));
  }

  getPhotoUrl(person: Person): string {
    return this.toAbsoluteUrl(person.photo ?? `/media/medium/${toPictureName(person)}`);
  }

  /** What everybody may see of a colleague. */
  toUserTO(person: Person): UserTO {
    return {
      id: person.id,
      name: person.name,
      fullName: person.fullName,
      firstName: person.firstName,
      lastName: person.lastName,
      photoS3: this.getPhotoUrl(person),
      jobTitle: person.jobTitle,
      company: this.companies.find(({ id }) => id === person.companyId)?.name,
      companyDepartment: this.findUnit(person)?.departmentName,
      department: person.department,
      team: this.teams.find(({ id }) => id === person.teamId)?.name,
    };
  }

  toUserTOs(ids: Iterable<number>): UserTO[] {
    return [...ids].flatMap((id) => {
      const person = this.findPerson(id);
      return person ? [this.toUserTO(person)] : [];
    });
  }

  /** Whoever wrote a publication, by the name that people use. */
  toAuthorTO(id: number): UserTO | undefined {
    const person = this.findPerson(id);
    return person && { ...this.toUserTO(person), name: `${person.firstName} ${person.lastName}` };
  }

  /** The group that something belongs to. */
  toGroupTO(id?: number): { id: number; name: string } | undefined {
    const group = this.groups.find((group) => group.id === id);
    return group && { id: group.id, name: group.name };
  }

  /** What the signed-in user sees of themselves. */
  toLoggedUserTO(person: Person): LoggedUserMobileTO {
    const unit = this.findUnit(person);
    const { id, name, fullName, email, externalCode, cpf, jobTitle, administrator, gender, companyId } =
      person;
    return {
      id,
      name,
      fullName,
      email,
      externalCode,
      cpf,
      photoS3: this.getPhotoUrl(person),
      jobTitle,
      preferredLocale: person.preferredLocale,
      administrator,
      gender,
      companyId,
      companyDepartmentTO: unit && { id: unit.id, name: unit.departmentName, state: unit.state },
    };
  }
}
