import Type from 'typebox';
import { isEmail, isName, isPassword } from '../../src/records/account-rules.ts';
import { nextId } from '../contents.ts';
import { type Family, Refusal } from '../family.ts';
import { type Person, plain } from '../seed/people.ts';
import { beginProfile } from './directory/profiles.ts';

const Address = Type.Object({ email: Type.String() });
const Account = Type.Object({
  email: Type.String(),
  password: Type.String(),
  firstName: Type.String(),
  lastName: Type.String(),
});

export const family: Family = {
  calls: (api, { company }) => {
    api.get(
      '/directory/checkEmail',
      { config: { open: true }, schema: { querystring: Address } },
      ({ query, user }) => company.isFreeEmail(query.email, user),
    );

    api.post('/directory/', { config: { open: true }, schema: { body: Account } }, ({ body }) => {
      const { email, password, firstName, lastName } = body;
      if (!company.configuration.community) throw new Refusal(403, 'O cadastro é feito pelo RH.');
      if (!isEmail(email) || !isPassword(password) || !isName(firstName) || !isName(lastName))
        throw new Refusal(400, 'Verifique os campos obrigatórios');
      if (!company.isFreeEmail(email)) throw new Refusal(409, 'O usuário já está em uso');
      const id = nextId(company.people);
      const name = `${firstName} ${lastName}`.toUpperCase();
      const person: Person = {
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
        photo: '',
      };
      company.people.push(person);
      beginProfile(person);
      return {};
    });
  },
};
