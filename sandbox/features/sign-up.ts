import Type from 'typebox';
import { isValidEmail, isValidFirstOrLastName, isValidPassword } from '../../src/records/account-rules.ts';
import { getNextId } from '../content-store.ts';
import { type Feature, HttpError } from '../feature.ts';
import { type Person, toLowerCaseWithoutAccents } from '../seed/people.ts';
import { createEmptyProfile } from './directory/profiles.ts';

const EmailQuery = Type.Object({ email: Type.String() });
const NewAccountBody = Type.Object({
  email: Type.String(),
  password: Type.String(),
  firstName: Type.String(),
  lastName: Type.String(),
});

export const feature: Feature = {
  calls: (api, { company }) => {
    api.get(
      '/directory/checkEmail',
      { config: { open: true }, schema: { querystring: EmailQuery } },
      ({ query, user }) => company.isEmailAddressUnused(query.email, user),
    );

    api.post('/directory/', { config: { open: true }, schema: { body: NewAccountBody } }, ({ body }) => {
      const { email, password, firstName, lastName } = body;
      if (!company.configuration.community) throw new HttpError(403, 'O cadastro é feito pelo RH.');
      if (
        !isValidEmail(email) ||
        !isValidPassword(password) ||
        !isValidFirstOrLastName(firstName) ||
        !isValidFirstOrLastName(lastName)
      )
        throw new HttpError(400, 'Verifique os campos obrigatórios');
      if (!company.isEmailAddressUnused(email)) throw new HttpError(409, 'O usuário já está em uso');
      const id = getNextId(company.people);
      const name = `${firstName} ${lastName}`.toUpperCase();
      const person: Person = {
        id,
        username: `${toLowerCaseWithoutAccents(`${firstName}.${lastName}`).replaceAll(' ', '.')}.${id}`,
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
      createEmptyProfile(person);
      return {};
    });
  },
};
