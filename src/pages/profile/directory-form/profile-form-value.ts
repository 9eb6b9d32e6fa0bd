import { removeNonDigits } from '../../../records/cpf';
import { toServerDateFormat, toYearMonthDay } from '../../../records/day';
import type { CompanyDepartmentTO, CompanyTO, DepartmentTO, JobTitleTO } from '../../../records/records';
import type { CountryTO, FullUserTO } from '../../people/records';

export interface ProfileFormValue {
  preferredLocale: string;
  email: string;
  firstName: string;
  middleName: string;
  lastName: string;
  /** In the format "YYYY-MM-DD". */
  birthday: string;
  telephoneNumber: string;
  telephone_extension: string;
  mobileNumber: string;
  /** The country's code, such as "BR". */
  country: string;
  state: string;
  city: string;
  streetAddress: string;
  zipCode: string;
  emergencyContactName: string;
  emergencyContactPhone: string;
  emergencyContactKinship: string;
  description: string;
  companyTO: CompanyTO | null;
  companyDepartmentTO: CompanyDepartmentTO | null;
  departmentTO: DepartmentTO | null;
  jobTitleTO: JobTitleTO | null;
}

export const toProfileFormValue = (user: FullUserTO): ProfileFormValue => ({
  preferredLocale: user.preferredLocale || 'pt-BR',
  email: user.email ?? '',
  firstName: user.firstName ?? '',
  middleName: user.middleName ?? '',
  lastName: user.lastName ?? '',
  birthday: toYearMonthDay(user.birthdayFullString),
  telephoneNumber: user.telephoneNumber ?? '',
  telephone_extension: user.telephone_extension ?? '',
  mobileNumber: formatMobileNumber(user.mobileNumber ?? '', user.preferredLocale),
  country: user.countryTO?.code ?? '',
  state: user.state ?? '',
  city: user.city ?? '',
  streetAddress: user.streetAddress ?? '',
  zipCode: user.zipCode ?? '',
  emergencyContactName: user.emergencyContactName ?? '',
  emergencyContactPhone: user.emergencyContactPhone ?? '',
  emergencyContactKinship: user.emergencyContactKinship ?? '',
  description: user.description ?? '',
  companyTO: user.companyTO ?? null,
  companyDepartmentTO: user.companyDepartmentTO ?? null,
  departmentTO: user.departmentTO ?? null,
  jobTitleTO: user.jobTitleTO ?? null,
});

/** Returns the complete profile, because the server deletes all fields that are missing in the request. */
export function toServerProfile(
  user: FullUserTO,
  formValue: ProfileFormValue,
  country: CountryTO | undefined,
) {
  const { companyTO, companyDepartmentTO, jobTitleTO, departmentTO } = formValue;
  return {
    id: user.id,
    email: formValue.email,
    firstName: formValue.firstName || null,
    middleName: formValue.middleName || null,
    lastName: formValue.lastName || null,
    gender: user.gender || null,
    allergies: user.allergies || null,
    smoker: user.smoker ?? false,
    hasSnoring: user.hasSnoring ?? false,
    mobileNumber: removeNonDigits(formValue.mobileNumber) || null,
    telephoneNumber: formValue.telephoneNumber || null,
    telephone_extension: formValue.telephone_extension || null,
    birthday: toServerDateFormat(formValue.birthday),
    companyTO,
    companyDepartmentTO,
    jobTitleTO,
    departmentTO,
    companyId: companyTO?.id ?? 0,
    companyDepartmentId: companyDepartmentTO?.id ?? 0,
    jobTitleId: jobTitleTO?.id ?? 0,
    departmentId: departmentTO?.id ?? 0,
    preferredLocale: formValue.preferredLocale,
    description: formValue.description || null,
    keywordsId: user.keywords?.map(({ id }) => id) ?? user.keywordsId ?? [],
    photoS3: user.photoS3 || null,
    photoBackgroundS3: user.photoBackgroundS3 || null,
    emergencyContactName: formValue.emergencyContactName || null,
    emergencyContactPhone: formValue.emergencyContactPhone || null,
    emergencyContactKinship: formValue.emergencyContactKinship || null,
    countryTO: country ?? user.countryTO ?? {},
    country: country?.name ?? (user.country || null),
    state: formValue.state || null,
    city: formValue.city || null,
    zipCode: formValue.zipCode || null,
    streetAddress: formValue.streetAddress || null,
  };
}

export const getMobileNumberMask = (locale?: string): string =>
  locale === 'en-US' ? '***-***-****' : '+*** (**) * ****-****';

/** Formats a mobile number for the locale. A number with more or fewer digits than the mask stays unchanged. */
export function formatMobileNumber(mobileNumber: string, locale?: string): string {
  const mask = getMobileNumberMask(locale);
  const digits = [...removeNonDigits(mobileNumber)];
  return digits.length === mask.split('*').length - 1
    ? mask.replace(/\*/g, () => digits.shift() ?? '')
    : mobileNumber;
}

/**
 * Only lower case is valid, because the server stores email addresses in lower case. The pattern has no overlapping
 * repetitions: with them, checking a long text could freeze the page.
 */
export const isValidEmail = (email: string): boolean =>
  /^[a-z0-9](?:[a-z0-9]|[_a-z0-9]{2,})?(?:[^_a-z0-9\r\n\u2028\u2029][_a-z0-9]+)*@(?:(?:[a-z0-9-]+[^a-z0-9\r\n\u2028\u2029-])*[a-z0-9-]{2,}[a-z]{2}|(?:[a-z0-9-]+[^a-z0-9\r\n\u2028\u2029-])+[a-z]{2,3})$/.test(
    email,
  );

/** A name is valid if it is empty or has 2 to 50 characters. Letters of all alphabets are allowed. */
export const isValidPersonName = (name: string): boolean =>
  name === '' || (name.length >= 2 && name.length <= 50 && /\S.*[\p{L}\p{M} ]$/u.test(name));
