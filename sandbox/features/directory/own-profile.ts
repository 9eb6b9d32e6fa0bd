import Type from 'typebox';
import { isPassword } from '../../../src/records/account-rules.ts';
import type { Api } from '../../feature.ts';
import { HttpError } from '../../feature.ts';
import { ById, Id, Language, Maybe } from '../../schemas.ts';
import { countries } from '../../seed/countries.ts';
import type { Person } from '../../seed/people.ts';
import type { World } from '../../world.ts';
import { profileOf } from './profiles.ts';

const text = Maybe(Type.String());
const Reference = Type.Integer({ minimum: 0 });

/** Everything that the profile form sends, including fields that it doesn't display. */
const SavedProfile = Type.Object({
  id: Id,
  email: Type.String(),
  firstName: text,
  middleName: text,
  lastName: text,
  mobileNumber: text,
  telephoneNumber: text,
  telephone_extension: text,
  birthday: text,
  companyId: Reference,
  companyDepartmentId: Reference,
  jobTitleId: Reference,
  departmentId: Reference,
  preferredLocale: Language,
  description: text,
  keywordsId: Type.Array(Id),
  photoS3: text,
  photoBackgroundS3: text,
  emergencyContactName: text,
  emergencyContactPhone: text,
  emergencyContactKinship: text,
  countryTO: Type.Object({ code: Type.Optional(Type.String()) }),
  country: text,
  state: text,
  city: text,
  zipCode: text,
  streetAddress: text,
});

const Password = Type.Object({ id: Id, password: Type.String() });

/** After confirming the old password, the user can set a new one for this long. */
const CONFIRMED = 60_000;

/** Registers the calls that change the signed-in user's own profile. Requests that name another user are rejected. */
export function answerOwnProfile(api: Api, { company, files, sessions }: World): void {
  const confirmed = new WeakMap<Person, number>();
  const own = (id: number, user: Person) => {
    if (id !== user.id) throw new HttpError(403, 'Este perfil não é seu');
  };

  api.put('/directory/', { schema: { body: SavedProfile } }, ({ body, user }) => {
    own(body.id, user);
    if (body.email && !company.isEmailAvailable(body.email, user))
      throw new HttpError(409, 'O e-mail já está em uso');
    const unit = company.units.find(({ id }) => id === body.companyDepartmentId);
    if (unit && unit.companyId !== body.companyId) throw new HttpError(400, 'A unidade é de outra empresa');
    const profile = profileOf(user);
    user.email = body.email;
    user.preferredLocale = body.preferredLocale;
    user.mobilePhone = body.mobileNumber ?? '';
    if (body.birthday) user.birthday = body.birthday.slice(0, 10);
    if (company.configuration.profileEditable) {
      user.firstName = body.firstName ?? '';
      user.lastName = body.lastName ?? '';
      user.name = `${user.firstName} ${user.lastName}`.toUpperCase();
      user.fullName = [user.firstName, body.middleName, user.lastName]
        .filter(Boolean)
        .join(' ')
        .toUpperCase();
      user.companyId = body.companyId;
      user.unitId = body.companyDepartmentId;
      user.department = company.departments.find(({ id }) => id === body.departmentId)?.name ?? '';
      user.jobTitle = company.jobTitles.find(({ id }) => id === body.jobTitleId)?.name ?? '';
      profile.middleName = body.middleName ?? undefined;
    }
    // Only addresses of stored pictures are accepted. Any other value leaves the uploaded picture unchanged.
    if (body.photoS3?.startsWith(company.origin)) user.photo = body.photoS3;
    if (body.photoBackgroundS3?.startsWith(company.origin))
      profile.photoBackgroundS3 = body.photoBackgroundS3;
    const { countryTO, keywordsId } = body;
    const country = countries(body.preferredLocale).find(({ code }) => code === countryTO.code);
    Object.assign(profile, {
      telephoneNumber: body.telephoneNumber ?? undefined,
      telephone_extension: body.telephone_extension ?? undefined,
      description: body.description ?? undefined,
      keywords: company.keywords.filter(({ id }) => keywordsId.includes(id)),
      emergencyContactName: body.emergencyContactName ?? undefined,
      emergencyContactPhone: body.emergencyContactPhone ?? undefined,
      emergencyContactKinship: body.emergencyContactKinship ?? undefined,
      countryCode: country?.code,
      country: country?.name ?? body.country ?? undefined,
      state: body.state ?? undefined,
      city: body.city ?? undefined,
      zipCode: body.zipCode ?? undefined,
      streetAddress: body.streetAddress ?? undefined,
    });
    return { token: sessions.open(user) };
  });

  api.post('/storage/photo', async (request) => {
    const file = await files.receive(request, /^image\//);
    request.user.photo = file.url;
    return file;
  });
  api.post('/storage/mobileBackgroundPhoto', async (request) => {
    const file = await files.receive(request, /^image\//);
    profileOf(request.user).photoBackgroundS3 = file.url;
    return file;
  });

  api.put('/directory/keyword/:id', { schema: { params: ById } }, ({ params, user }) => {
    const keyword = company.keywords.find(({ id }) => id === params.id);
    if (!keyword) throw new HttpError(404, 'Este interesse não existe mais');
    const profile = profileOf(user);
    const others = (profile.keywords ?? []).filter(({ id }) => id !== keyword.id);
    profile.keywords = [...others, keyword];
    return {};
  });
  api.delete('/directory/keyword/:id', { schema: { params: ById } }, ({ params, user }) => {
    const profile = profileOf(user);
    profile.keywords = profile.keywords?.filter(({ id }) => id !== params.id);
    return {};
  });

  api.post('/directory/checkPassword', { schema: { body: Password } }, ({ body, user }) => {
    own(body.id, user);
    const isRight = body.password === user.password;
    if (isRight) confirmed.set(user, Date.now());
    else confirmed.delete(user);
    return isRight;
  });
  api.put('/directory/updatePassword', { schema: { body: Password } }, ({ body, user }) => {
    own(body.id, user);
    if ((confirmed.get(user) ?? 0) < Date.now() - CONFIRMED)
      throw new HttpError(403, 'Confirme a senha atual');
    if (!isPassword(body.password)) throw new HttpError(400, 'Por favor, insira uma senha válida');
    confirmed.delete(user);
    user.password = body.password;
    return {};
  });
}
