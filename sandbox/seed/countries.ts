import type { CountryTO } from '../../src/pages/people/records.ts';

const states: Record<string, string[]> = {
  BR: 'Acre,Alagoas,Amapá,Amazonas,Bahia,Ceará,Distrito Federal,Espírito Santo,Goiás,Maranhão,Mato Grosso,Mato Grosso do Sul,Minas Gerais,Pará,Paraíba,Paraná,Pernambuco,Piauí,Rio de Janeiro,Rio Grande do Norte,Rio Grande do Sul,Rondônia,Roraima,Santa Catarina,São Paulo,Sergipe,Tocantins'.split(
    ',',
  ),
  UY: 'Artigas,Canelones,Colonia,Maldonado,Montevideo,Paysandú,Rivera,Rocha,Salto'.split(','),
};
const codes = 'AR BO BR CL CO DE ES FR GB IT JP MX PE PT PY US UY VE'.split(' ');

/** Country names are in the language of the locale, and sorted by its rules. */
export function listCountries(locale: string): CountryTO[] {
  const names = new Intl.DisplayNames([locale], { type: 'region' });
  return codes
    .map((code) => ({ code, name: names.of(code) ?? code, states: states[code] ?? [] }))
    .sort((a, b) => a.name.localeCompare(b.name, locale));
}
