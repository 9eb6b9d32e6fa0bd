import Type from 'typebox';
import { isEmail, isName, isPassword } from '../../src/records/account-rules.ts';
import { nextId } from '../content-store.ts';
import { type Feature, HttpError } from '../feature.ts';
import { type Person, toSearchText } from '../seed/people.ts';
import { beginProfile } from './directory/profiles.ts';

const Address = Type.Object({ email: Type.String() });
const Account = Type.Object({
  email: Type.String(),
  password: Type.String(),
  firstName: Type.String(),
  lastName: Type.String(),
});

export const feature: Feature = {
  calls: (api, { company }) => {
    api.get(
      '/directory/checkEmail',
      { config: { open: true }, schema: { querystring: Address } },
      ({ query, user }) => company.isEmailAvailable(query.email, user),
    );

    api.post('/directory/', { config: { open: true }, schema: { body: Account } }, ({ body }) => {
      const { email, password, firstName, lastName } = body;
      if (!company.configuration.community) throw new HttpError(403, 'O cadastro é feito pelo RH.');
      if (!isEmail(email) || !isPassword(password) || !isName(firstName) || !isName(lastName))
        throw new HttpError(400, 'Verifique os campos obrigatórios');
      if (!company.isEmailAvailable(email)) throw new HttpError(409, 'O usuário já está em uso');
      const id = nextId(company.people);
      const name = `${firstName} ${lastName}`.toUpperCase();
      const person: Person = {
        id,
        username: `${toSearchText(`${firstName}.${lastName}`).replaceAll(' ', '.')}.${id}`,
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
