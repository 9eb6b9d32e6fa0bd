import { type Family, page } from './family.ts';
import { today } from './seed/people.ts';

const byName = new Intl.Collator('pt-BR').compare;

export const directory: Family = (api, { company }) => {
  interface ListQuery {
    first?: string;
    pagesize?: string;
    company?: string;
    jobTitle?: string;
    text?: string;
  }
  api.get<{ Querystring: ListQuery }>('/directory/list/generic', ({ query }) => {
    const jobTitle = company.jobTitles.find(({ id }) => id === Number(query.jobTitle))?.name;
    const found = company
      .search(query.text ?? '')
      .filter((person) => !Number(query.company) || person.companyId === Number(query.company))
      .filter((person) => !jobTitle || person.jobTitle === jobTitle)
      .sort((a, b) => byName(a.fullName, b.fullName) || a.id - b.id);
    return page(found, query.first, query.pagesize).map((person) => company.userTO(person));
  });

  api.get('/directory/listTodayBirthdays', () =>
    company.people
      .filter(({ active, birthday }) => active && birthday.slice(5) === today().slice(5))
      .map((person) => company.userTO(person)),
  );

  api.put<{ Params: { id: string }; Querystring: { newLocale: string } }>(
    '/directory/:id/updatePreferredLocale',
    ({ user, query }) => {
      user.preferredLocale = query.newLocale;
      return {};
    },
  );
};
