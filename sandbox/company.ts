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
import { createExampleGroups, type Group } from './seed/groups.ts';
import { interests } from './seed/keywords.ts';
import {
  createExamplePeople,
  getPortraitFileName,
  type Person,
  type Team,
  toLowerCaseWithoutAccents,
} from './seed/people.ts';

export interface CompanyOptions {
  /** In community mode, people can sign up by themselves and add companies, teams and job titles. */
  community?: boolean;
  /** Shows the welcome slides to everybody at their first start. */
  welcome?: boolean;
}

/** The made-up company with its people, teams and groups. Posts, files and other content are stored by the features. */
export class Company {
  /** The sandbox's own address. It is set once the server is listening. */
  origin = '';
  readonly companies = companies.map((company) => ({ ...company }));
  readonly units = units.map((unit) => ({ ...unit }));
  readonly people: Person[];
  readonly teams: Team[];
  readonly jobTitles: JobTitleTO[];
  readonly departments: DepartmentTO[];
  /** The company's work groups. Only members can see the posts and files of their group. */
  readonly groups: Group[];
  readonly keywords: KeywordTO[];
  readonly configuration: ConfigurationTO;
  readonly welcome: boolean;

  constructor({ community = false, welcome = false }: CompanyOptions = {}) {
    this.welcome = welcome;
    const { people, teams, jobTitles } = createExamplePeople();
    this.people = people;
    this.teams = teams;
    this.jobTitles = jobTitles;
    this.departments = [...new Set(people.map(({ department }) => department))].map((name, i) => ({
      id: i + 1,
      name,
    }));
    this.groups = createExampleGroups(people);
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
      // People who signed up by themselves have no birthday or CPF on record.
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

  getPersonByUsername(username: string): Person {
    const person = this.people.find((person) => person.username === username);
    if (!person) throw new HttpError(400, `Nobody is called "${username}"`);
    return person;
  }

  findKeywordsByName(names: readonly string[] = []): KeywordTO[] {
    return this.keywords.filter(({ name }) => names.includes(name));
  }

  /** Returns the stored keywords with these ids. The names that the app sends are ignored. */
  findKeywordsById(sentKeywords: readonly Pick<KeywordTO, 'id'>[]): KeywordTO[] {
    return this.keywords.filter(({ id }) => sentKeywords.some((keyword) => keyword.id === id));
  }

  /** Returns whether no other person has this e-mail address. */
  isEmailAddressUnused(address: string, exceptPerson?: Person): boolean {
    return this.people.every(
      (person) => person === exceptPerson || person.email.toLowerCase() !== address.toLowerCase(),
    );
  }

  /** Returns whether the person belongs to the group. Content without a group is open to everybody. */
  isGroupMember({ id }: Person, groupId?: number): boolean {
    return groupId === undefined || (this.findGroup(groupId)?.memberIds.has(id) ?? false);
  }

  requireGroupMember(person: Person, groupId?: number): void {
    if (!this.isGroupMember(person, groupId)) throw new HttpError(403, 'Você não faz parte do grupo');
  }

  requirePermission(person: Person, operation: BasicOperation): void {
    if (!this.hasPermission(person, operation)) throw new HttpError(403, 'Sem permissão');
  }

  /** Administrators have all permissions. */
  hasPermission({ administrator, operations }: Person, operation: BasicOperation): boolean {
    return administrator || operations.includes(operation);
  }

  /** Returns whether a publication is addressed to this person. */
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
          return this.isGroupMember(person, id);
        default:
          return type === 'USER' && person.id === id;
      }
    });
  }

  /**
   * Returns the manager who decides on the person's requests: the one of their team, or else of the next team above it.
   */
  findManagerOf({ id, teamId }: Person): Person | undefined {
    let team = this.teams.find((team) => team.id === teamId);
    while (team && (!team.managerId || team.managerId === id)) {
      const { teamParentId } = team;
      team = this.teams.find((team) => team.id === teamParentId);
    }
    return team && this.findPerson(team.managerId ?? 0);
  }

  listTeamMembersOf(leader: Person): Person[] {
    return this.people.filter((person) => person.active && this.findManagerOf(person) === leader);
  }

  findUnitOfPerson({ unitId }: Person): Unit | undefined {
    return this.units.find(({ id }) => id === unitId);
  }

  /** Finds active people by parts of their name, department or staff number, in any order and without accents. */
  searchPeople(text: string): Person[] {
    const words = toLowerCaseWithoutAccents(text).split(/\s+/);
    return this.people.filter(({ active, name, fullName, department, externalCode }) => {
      const known = toLowerCaseWithoutAccents(`${name} ${fullName} ${department} ${externalCode}`);
      return active && words.every((word) => known.includes(word));
    });
  }

  /** Adds the sandbox's address to its own paths, such as "/media/logo.svg". Other addresses stay unchanged. */
  toAbsoluteUrl(url: string): string {
    return url.startsWith('/') ? this.origin + url : url;
  }

  toFileWithAbsoluteUrls(file: FileTO): FileTO {
    const address = (url?: string) => url && this.toAbsoluteUrl(url);
    return {
      ...file,
      path: address(file.path),
      url: address(file.url),
      secureS3Url: address(file.secureS3Url),
      s3FileName: address(file.s3FileName),
      mimeTypeIcon: address(file.mimeTypeIcon),
      // For a video, this field is the address of its poster image.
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
    return this.toAbsoluteUrl(person.photo ?? `/media/medium/${getPortraitFileName(person)}`);
  }

  /** Returns the data that all colleagues can see. */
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
      companyDepartment: this.findUnitOfPerson(person)?.departmentName,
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

  /** Returns the author of a publication. The name consists of the first and the last name only. */
  toAuthorTO(id: number): UserTO | undefined {
    const person = this.findPerson(id);
    return person && { ...this.toUserTO(person), name: `${person.firstName} ${person.lastName}` };
  }

  toGroupTO(id?: number): { id: number; name: string } | undefined {
    const group = this.groups.find((group) => group.id === id);
    return group && { id: group.id, name: group.name };
  }

  /** Returns the data that the app loads about the signed-in user. */
  toLoggedUserTO(person: Person): LoggedUserMobileTO {
    const unit = this.findUnitOfPerson(person);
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
