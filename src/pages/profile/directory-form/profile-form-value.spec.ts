import { expect, it } from 'vitest';
import {
  formatMobileNumber,
  isValidEmail,
  isValidPersonName,
  toProfileFormValue,
  toServerProfile,
} from './profile-form-value';

const user = {
  id: 7,
  firstName: 'Ana',
  email: 'ana@serra.example',
  gender: 'F',
  allergies: 'camarão',
  smoker: true,
  mobileNumber: '+55 (54) 91234-5678',
  birthdayFullString: '1990-05-12',
  companyTO: { id: 3, name: 'Serra' },
  keywords: [
    { id: 9, name: 'dados' },
    { id: 2, name: 'corrida' },
  ],
  countryTO: { code: 'BR', name: 'Brasil', states: ['Paraná'] },
  country: 'Brasil',
  state: 'Paraná',
};

it('saving a profile without changes keeps all its data', () => {
  expect(toServerProfile(user, toProfileFormValue(user), undefined)).toMatchObject({
    id: 7,
    email: 'ana@serra.example',
    lastName: null,
    gender: 'F',
    allergies: 'camarão',
    smoker: true,
    hasSnoring: false,
    mobileNumber: '5554912345678',
    birthday: '1990-05-12T00:00:00-03:00',
    companyId: 3,
    departmentTO: null,
    departmentId: 0,
    preferredLocale: 'pt-BR',
    keywordsId: [9, 2],
    countryTO: user.countryTO,
    country: 'Brasil',
    state: 'Paraná',
  });
});

it('saving a profile keeps interests that the server has sent only as ids', () => {
  const unnamed = { ...user, keywords: undefined, keywordsId: [9, 2] };
  expect(toServerProfile(unnamed, toProfileFormValue(unnamed), undefined).keywordsId).toEqual([9, 2]);
});

it.each([
  ['pt-BR', '05554912345678', '+055 (54) 9 1234-5678'],
  ['en-US', '+1 555 123 4567', '+1 555 123 4567'],
  ['en-US', '5551234567', '555-123-4567'],
  ['en-US', '+055 (54) 9 1234-5678', '+055 (54) 9 1234-5678'],
  ['es-ES', '5511988887777', '5511988887777'],
])('in the locale %s, the mobile number %s is displayed as %s', (locale, number, shown) => {
  expect(formatMobileNumber(number, locale)).toBe(shown);
});

it.each([
  ['ana.souza@serraclara.example', true],
  ['ana@serraclara', true],
  ['Ana@serraclara.example', false],
  ['ana', false],
  ['a'.repeat(60), false],
])('the email address "%s" is valid: %s', (text, isRight) => {
  expect(isValidEmail(text)).toBe(isRight);
});

it.each([
  ['', true],
  ['José', true],
  ['Ana ', true],
  ['J', false],
  ['Ana2', false],
  ['A'.repeat(51), false],
])('the first or last name "%s" is valid: %s', (text, isRight) => {
  expect(isValidPersonName(text)).toBe(isRight);
});
