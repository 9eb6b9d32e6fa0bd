import type { Family } from './family.ts';

export const system: Family = (api, { company }) => {
  api.get('/system/configuration', { config: { open: true } }, () => ({
    ...company.configuration,
    externalLogoImageInvert: `${company.origin}/media/logo.svg`,
  }));
  api.get('/system/company', () => company.companyTOs());
  api.get('/system/jobtitle', () => company.jobTitles);
};
