import 'dayjs/locale/en-gb';
import 'dayjs/locale/es';
import 'dayjs/locale/pt-br';
import dayjs from 'dayjs';
import { expect, it } from 'vitest';
import type { FullUserTO } from '../records';
import { createHrDataSections, listCompanyAndContactFields } from './profile-fields';

/** Returns the displayed text of a profile field: the value, followed by the note about missing data. */
const findDisplayedText = (user: Partial<FullUserTO>, title: string, label: string) => {
  const section = createHrDataSections({ id: 1, ...user }, 'Matrícula').find(
    (section) => section.title === title,
  );
  const field = section?.fields.find((field) => field.label === label);
  return [field?.value, field?.missingDataText].filter(Boolean).join(' / ');
};

it.each<[string, Partial<FullUserTO>, string, string]>([
  ['Endereço', { erpEndereco: { cidade: 'Recife', uf: 'PE' } }, 'Cidade', 'Recife - PE'],
  ['Endereço', { erpEndereco: { uf: 'PE' } }, 'Cidade', 'PE'],
  ['Endereço', {}, 'Cidade', 'Não informado'],
  ['Endereço', { erpEndereco: { tipoRua: 'RUA', rua: 'Aurora' } }, 'Rua', 'RUA Aurora'],
  ['Endereço', { erpEndereco: { complemento: 'AP 2' } }, 'Rua', 'AP 2 / Não informado'],
  ['Endereço', { erpEndereco: { tipoBairro: 'JARDIM', bairro: 'Flora' } }, 'Jardim', 'Flora'],
  ['Carteira de Habilitação', { erpCnh: { uf: 'RS' } }, 'Emissor', 'RS / Não informado'],
  [
    'Título de Eleitor',
    { erpTituloEleitor: { zona: '12', secaoEleitoral: '345' } },
    'Zona / Seção',
    'Zona 12 / Seção 345',
  ],
  ['Título de Eleitor', { erpTituloEleitor: { zona: '12' } }, 'Zona / Seção', 'Zona 12'],
  [
    'Carteira de Identidade',
    { erpRg: { dataEmissao: '2019-03-10T00:00:00-03:00' } },
    'Emissão',
    '10/03/2019',
  ],
  ['Carteira de Identidade', { erpRg: { dataEmissao: 1552176000000 } }, 'Emissão', '10/03/2019'],
  ['Carteira de Identidade', { erpRg: { dataEmissao: 'ontem' } }, 'Emissão', 'Não informado'],
])('the profile section "%s" displays %j as "%s: %s"', (title, user, label, text) => {
  expect(findDisplayedText(user, title, label)).toBe(text);
});

it.each([
  ['pt-BR', 'pt-br', '05/mai'],
  ['en-US', 'en-gb', 'May/05'],
  ['es-ES', 'es', '05/may'],
])('the profile displays a birthday in the date format of %s', (preferredLocale, dayjsLocale, text) => {
  dayjs.locale(dayjsLocale);
  const fields = listCompanyAndContactFields(
    { id: 1, birthday: '1990-05-05T00:00:00Z', preferredLocale },
    false,
  );
  expect(fields.at(-1)?.value).toBe(text);
});
