import { isEmail, isName, isPassword } from '../../src/shared/account-rules.ts';
import { type Family, Refusal } from '../family.ts';
import { plain } from '../seed/people.ts';

interface Account {
  email?: string;
  password?: string;
  firstName?: string;
  lastName?: string;
}

export const family: Family = {
  calls: (api, { company }) => {
    api.get<{ Querystring: { email?: string } }>(
      '/directory/checkEmail',
      { config: { open: true } },
      ({ query, user }) => company.isFreeEmail(query.email ?? '', user),
    );

    api.post<{ Body: Account | null }>('/directory/', { config: { open: true } }, ({ body }) => {
      const { email = '', password = '', firstName = '', lastName = '' } = body ?? {};
      if (!company.configuration.community) throw new Refusal(403, 'O cadastro é feito pelo RH.');
      if (!isEmail(email) || !isPassword(password) || !isName(firstName) || !isName(lastName))
        throw new Refusal(400, 'Verifique os campos obrigatórios');
      if (!company.isFreeEmail(email)) throw new Refusal(409, 'O usuário já está em uso');
      const id = Math.max(...company.people.map((person) => person.id)) + 1;
      const name = `${firstName} ${lastName}`.toUpperCase();
      company.people.push({
        id,
        username: `${plain(`${firstName}.${lastName}`).replaceAll(' ', '.')}.${id}`,
        password,
        name,
        fullName: name,
        firstName,
        lastName,
        email,
        cpf: '',
        rg: '',
        externalCode: '',
        mobilePhone: '',
        birthday: '',
        motherFirstName: '',
        gender: 'F',
        jobTitle: '',
        companyId: 0,
        unitId: 0,
        department: '',
        teamId: 0,
        active: true,
        administrator: false,
        operations: [],
      });
      return {};
    });
  },
};
