import Type from 'typebox';
import type { Feature } from '../../feature.ts';
import { Id, IdParams } from '../../schemas.ts';
import { JobOpeningStore } from './openings.ts';

const Text = Type.String({ minLength: 2, maxLength: 150 });

const NewOpeningBody = Type.Object({
  title: Type.String({ minLength: 1, maxLength: 100 }),
  salary: Type.String(),
  description: Text,
  location: Text,
  teamId: Type.Union([Id, Type.Tuple([])]),
});

export const feature: Feature = {
  calls: (api, world) => {
    const { company } = world;
    const openings = world.get(JobOpeningStore);

    api.get('/jobOpportunity/list', ({ user }) =>
      openings.all
        .filter(({ isOpen }) => isOpen)
        .map((opening) => openings.toJobOpportunityTO(opening, user)),
    );
    api.get('/jobOpportunity/manager/list', ({ user }) => {
      company.requirePermission(user, 'MANAGER_JOB_OPPORTUNITY');
      return openings.all.map((opening) => openings.toJobOpportunityTO(opening, user));
    });
    api.get('/jobOpportunity/read/:id', { schema: { params: IdParams } }, ({ user, params }) =>
      openings.toJobOpportunityTO(openings.getOpening(params.id), user),
    );

    api.post('/jobOpportunity/apply/:id', { schema: { params: IdParams } }, ({ user, params }) => {
      openings.applyForJob(params.id, user);
      return {};
    });
    api.put('/jobOpportunity/expire/:id', { schema: { params: IdParams } }, ({ user, params }) => {
      company.requirePermission(user, 'MANAGER_JOB_OPPORTUNITY');
      openings.getOpening(params.id).isOpen = false;
      return {};
    });
    api.post('/jobOpportunity/', { schema: { body: NewOpeningBody } }, ({ user, body }) => {
      company.requirePermission(user, 'MANAGER_JOB_OPPORTUNITY');
      openings.publishOpening(body);
      return {};
    });
  },

  pods: [
    {
      group: 'RH',
      podType: 'jobOpportunity',
      podTypeForMobile: 'JobOpportunity',
      title: 'Vagas Internas',
      icon: 'fa-briefcase',
    },
  ],

  notices: {
    jobOpportunity: {
      findExample: (_person, world) => {
        const openings = world.get(JobOpeningStore);
        return openings.notice(openings.all[0]);
      },
    },
  },
};
