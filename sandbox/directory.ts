import type { Family } from './family.ts';

export const directory: Family = (api) => {
  api.put<{ Params: { id: string }; Querystring: { newLocale: string } }>(
    '/directory/:id/updatePreferredLocale',
    ({ user, query }) => {
      user.preferredLocale = query.newLocale;
      return {};
    },
  );
};
