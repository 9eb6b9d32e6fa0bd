import Type from 'typebox';
import { isValidPassword } from '../../../src/records/account-rules.ts';
import type { Api } from '../../feature.ts';
import { HttpError } from '../../feature.ts';
import { Id, IdParams, Language, Nullable } from '../../schemas.ts';
import { listCountries } from '../../seed/countries.ts';
import type { Person } from '../../seed/people.ts';
import type { World } from '../../world.ts';
import { getProfile } from './profiles.ts';

const OptionalText = Nullable(Type.String());
const Reference = Type.Integer({ minimum: 0 });

/** Everything that the profile form sends, including fields that it doesn't display. */
const SavedProfileBody = Type.Object({
  id: Id,
  email: Type.String(),
  firstName: OptionalText,
  middleName: OptionalText,
  lastName: OptionalText,
  mobileNumber: OptionalText,
  telephoneNumber: OptionalText,
  telephone_extension: OptionalText,
  birthday: OptionalText,
  companyId: Reference,
  companyDepartmentId: Reference,
  jobTitleId: Reference,
  departmentId: Reference,
  preferredLocale: Language,
  description: OptionalText,
  keywordsId: Type.Array(Id),
  photoS3: OptionalText,
  photoBackgroundS3: OptionalText,
  emergencyContactName: OptionalText,
  emergencyContactPhone: OptionalText,
  emergencyContactKinship: OptionalText,
  countryTO: Type.Object({ code: Type.Optional(Type.String()) }),
  country: OptionalText,
  state: OptionalText,
  city: OptionalText,
  zipCode: OptionalText,
  streetAddress: OptionalText,
});

const PasswordBody = Type.Object({ id: Id, password: Type.String() });

/** After confirming the old password, the user can set a new one for this long. */
const PASSWORD_CONFIRMATION_LIFETIME_MS = 60_000;

/** Registers the calls that change the signed-in user's own profile. Requests that name another user are rejected. */
export function registerOwnProfileEndpoints(api: Api, { company, files, sessions }: World): void {
  const confirmedAt = new WeakMap<Person, number>();
  const requireOwnProfile = (id: number, user: Person) => {
    if (id !== user.id) throw new HttpError(403, 'Este perfil não é seu');
  };

  api.put('/directory/', { schema: { body: SavedProfileBody } }, ({ body, user }) => {
    requireOwnProfile(body.id, user);
    if (body.email && !company.isEmailAddressUnused(body.email, user))
      throw new HttpError(409, 'O e-mail já está em uso');
    const unit = company.units.find(({ id }) => id === body.companyDepartmentId);
    // In community mode, the profile form has no unit, so the old unit is sent along with a new company.
    if (unit && unit.companyId !== body.companyId && !company.configuration.community)
      throw new HttpError(400, 'A unidade é de outra empresa');
    const profile = getProfile(user);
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
    const country = listCountries(body.preferredLocale).find(({ code }) => code === countryTO.code);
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
    return { token: sessions.createSession(user) };
  });

  api.post('/storage/photo', async (request) => {
    const file = await files.receiveUpload(request, /^image\//);
    request.user.photo = file.url;
    return file;
  });
  api.post('/storage/mobileBackgroundPhoto', async (request) => {
    const file = await files.receiveUpload(request, /^image\//);
    getProfile(request.user).photoBackgroundS3 = file.url;
    return file;
  });

  api.put('/directory/keyword/:id', { schema: { params: IdParams } }, ({ params, user }) => {
    const keyword = company.keywords.find(({ id }) => id === params.id);
    if (!keyword) throw new HttpError(404, 'Este interesse não existe mais');
    const profile = getProfile(user);
    const others = (profile.keywords ?? []).filter(({ id }) => id !== keyword.id);
    profile.keywords = [...others, keyword];
    return {};
  });
  api.delete('/directory/keyword/:id', { schema: { params: IdParams } }, ({ params, user }) => {
    const profile = getProfile(user);
    profile.keywords = profile.keywords?.filter(({ id }) => id !== params.id);
    return {};
  });

  api.post('/directory/checkPassword', { schema: { body: PasswordBody } }, ({ body, user }) => {
    requireOwnProfile(body.id, user);
    const isRight = body.password === user.password;
    if (isRight) confirmedAt.set(user, Date.now());
    else confirmedAt.delete(user);
    return isRight;
  });
  api.put('/directory/updatePassword', { schema: { body: PasswordBody } }, ({ body, user }) => {
    requireOwnProfile(body.id, user);
    if ((confirmedAt.get(user) ?? 0) < Date.now() - PASSWORD_CONFIRMATION_LIFETIME_MS)
      throw new HttpError(403, 'Confirme a senha atual');
    if (!isValidPassword(body.password)) throw new HttpError(400, 'Por favor, insira uma senha válida');
    confirmedAt.delete(user);
    user.password = body.password;
    return {};
  });
}
