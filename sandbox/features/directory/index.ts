import QRCode from 'qrcode';
import Type from 'typebox';
import type { FullUserTO } from '../../../src/pages/people/records.ts';
import { toIsoDateInCompanyTime } from '../../clock.ts';
import type { Company } from '../../company.ts';
import { type Feature, HttpError } from '../../feature.ts';
import { getPage, IdParams, Language, PageQuery } from '../../schemas.ts';
import { listCountries } from '../../seed/countries.ts';
import type { Person } from '../../seed/people.ts';
import { getHrRecords } from '../hr-records/records.ts';
import { registerOwnProfileEndpoints } from './own-profile.ts';
import { getProfile } from './profiles.ts';

const compareNames = new Intl.Collator('pt-BR').compare;

const ListQuery = Type.Object({
  ...PageQuery('first', 'pagesize'),
  company: Type.Optional(Type.Integer()),
  jobTitle: Type.Optional(Type.Integer()),
  text: Type.Optional(Type.String()),
});

export const feature: Feature = {
  calls: (api, world) => {
    const { company } = world;
    registerOwnProfileEndpoints(api, world);

    const getActivePerson = (id: number): Person => {
      const person = company.findPerson(id);
      if (!person?.active) throw new HttpError(404, 'Esta pessoa não faz mais parte da empresa');
      return person;
    };

    api.get('/directory/list/generic', { schema: { querystring: ListQuery } }, ({ query }) => {
      const jobTitle = company.jobTitles.find(({ id }) => id === query.jobTitle)?.name;
      const found = company
        .searchPeople(query.text ?? '')
        .filter((person) => !query.company || person.companyId === query.company)
        .filter((person) => !jobTitle || person.jobTitle === jobTitle)
        .sort((a, b) => compareNames(a.fullName, b.fullName) || a.id - b.id);
      // The service desk identifies people by their external code. The app needs a colleague's code when the user opens
      // a ticket for this colleague.
      return getPage(found, query).map((person) => ({
        ...company.toUserTO(person),
        externalCode: person.externalCode,
      }));
    });

    api.get('/directory/listTodayBirthdays', () =>
      company.people
        .filter(({ active, birthday }) => active && birthday.slice(5) === toIsoDateInCompanyTime().slice(5))
        .map((person) => company.toUserTO(person)),
    );

    api.get('/directory/:id', { schema: { params: IdParams } }, ({ params }) =>
      company.toUserTO(getActivePerson(params.id)),
    );

    api.get('/directory/full/:id', { schema: { params: IdParams } }, ({ user, params }) => {
      const person = getActivePerson(params.id);
      return canSeeFullProfile(company, user, person)
        ? toFullProfile(company, person)
        : toPublicProfile(company, person);
    });

    api.get('/directory/qrcode/:id', { schema: { params: IdParams } }, async ({ user, params }, reply) => {
      const person = getActivePerson(params.id);
      const { id, name, photoS3, company: employer } = company.toUserTO(person);
      const email = canSeeFullProfile(company, user, person) ? person.email : undefined;
      const badge = JSON.stringify({ id, name, email, company: employer, photoS3 });
      return reply.type('image/png').send(await QRCode.toBuffer(badge, { width: 480, margin: 2 }));
    });

    api.put(
      '/directory/:id/updatePreferredLocale',
      { schema: { querystring: Type.Object({ newLocale: Language }) } },
      ({ user, query }) => {
        user.preferredLocale = query.newLocale;
        return {};
      },
    );
  },

  pods: [
    {
      group: 'Pessoas',
      position: 1,
      podType: 'directory',
      podTypeForMobile: 'Directory',
      title: 'Colaboradores',
      icon: 'fa-address-book',
      favorite: true,
    },
    {
      group: 'Pessoas',
      position: 2,
      podType: 'birthday',
      podTypeForMobile: 'Birthday',
      title: 'Aniversariantes',
      icon: 'fa-birthday-cake',
      favorite: true,
    },
  ],
};

/** Only the owner of a profile and administrators can see its contact, personal and HR data. */
const canSeeFullProfile = ({ configuration }: Company, reader: Person, person: Person): boolean =>
  reader.id === person.id || (reader.administrator && !configuration.community);

/** Returns the data that all colleagues can see. */
function toPublicProfile(company: Company, person: Person): FullUserTO {
  const { middleName, photoBackgroundS3, telephoneNumber, telephone_extension, description, keywords } =
    getProfile(person);
  return {
    ...company.toUserTO(person),
    middleName,
    photoBackgroundS3: photoBackgroundS3 && company.toAbsoluteUrl(photoBackgroundS3),
    telephoneNumber,
    telephone_extension,
    description,
    keywords,
    // The year is replaced, because nobody else should know a person's age.
    birthday: person.birthday && `2000${person.birthday.slice(4)}T00:00:00Z`,
    preferredLocale: person.preferredLocale,
  };
}

function toFullProfile(company: Company, person: Person): FullUserTO {
  const { countryCode, ...profile } = getProfile(person);
  const { email, cpf, gender, externalCode, birthday } = person;
  const [, area, local, number] = /^55(\d\d)(\d{5})(\d{4})$/.exec(person.mobilePhone) ?? [];
  const records = getHrRecords(person);
  const { passaporte } = records;
  return {
    ...profile,
    ...toPublicProfile(company, person),
    erpDadosPessoais: records.dadosPessoais,
    erpEndereco: records.endereco,
    erpRg: records.rg,
    erpCnh: records.cnh,
    erpCtps: records.ctps,
    erpTituloEleitor: records.tituloEleitor,
    erpPassaporte: passaporte && {
      numero: passaporte.number,
      dataEmissao: passaporte.dateOfIssue,
      dataValidade: passaporte.dueDate,
    },
    erpDependentes: records.dependentes,
    email,
    cpf,
    gender,
    externalCode,
    mobileNumber: area ? `+55 (${area}) ${local}-${number}` : person.mobilePhone,
    birthday: `${birthday}T00:00:00Z`,
    birthdayFullString: birthday,
    keywordsId: profile.keywords?.map(({ id }) => id),
    companyTO: company.toCompanyTOs().find(({ id }) => id === person.companyId),
    companyDepartmentTO: company.findUnitOfPerson(person),
    departmentTO: company.departments.find(({ name }) => name === person.department),
    jobTitleTO: company.jobTitles.find(({ name }) => name === person.jobTitle),
    countryTO: listCountries(person.preferredLocale ?? 'pt-BR').find(({ code }) => code === countryCode),
  };
}
