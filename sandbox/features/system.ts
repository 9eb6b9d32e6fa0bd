import Type from 'typebox';
import type { Feature } from '../feature.ts';
import { listCountries } from '../seed/countries.ts';

export const feature: Feature = {
  calls: (api, { company }) => {
    api.get('/system/configuration', { config: { open: true } }, () => ({
      ...company.configuration,
      externalLogoImageInvert: `${company.origin}/media/logo.svg`,
    }));
    api.get('/system/company', () => company.toCompanyTOs());
    api.get(
      '/system/countries',
      { schema: { querystring: Type.Object({ preferredLocale: Type.Optional(Type.String()) }) } },
      ({ query }) =>
        listCountries(['en-US', 'es-ES'].find((locale) => locale === query.preferredLocale) ?? 'pt-BR'),
    );
    api.get('/system/jobtitle', () => company.jobTitles);
  },
};
