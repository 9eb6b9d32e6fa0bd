/*
 * Serves a fixed set of badges together with progress that is computed on request and never
 * stored. All three routes go through getBadgeProgress, so the list, a person's profile and the
 * badge's own page agree on who has reached a goal. The company supplies the people, the keywords
 * and the user records in the answers.
 */
import type { ExpertiseBadgeUserTO } from '../../../src/pages/people/records.ts';
import type { ExpertiseBadgeTO, ExpertiseStandingTO } from '../../../src/pages/skills/records.ts';
import { type Feature, HttpError } from '../../feature.ts';
import { IdParams } from '../../schemas.ts';
import type { Person } from '../../seed/people.ts';
import { createRandomGenerator } from '../../seed/random.ts';
import type { World } from '../../world.ts';

/**
 * Ids come from the position, and they feed both the random seed and the choice of listed people.
 * Inserting a badge in the middle therefore changes the progress and the lists of those after it.
 */
const badges = [
  { title: 'Mestre do Molho', goal: 800, keywords: ['culinária'] },
  { title: 'Guardião da Segurança', goal: 500, keywords: ['segurança do trabalho', 'primeiros socorros'] },
  { title: 'Mentor', goal: 1200, keywords: ['liderança'] },
  { title: 'Voz do Cliente', goal: 600, keywords: ['atendimento', 'negociação'] },
  { title: 'Zero Desperdício', goal: 400, keywords: ['qualidade'] },
  { title: 'Dados na Ponta da Língua', goal: 1000, keywords: ['dados', 'planilhas'] },
].map((badge, i) => ({ ...badge, id: i + 1 }));

type Badge = (typeof badges)[number];

/** Returns the person's made-up progress towards the badge. It stays the same when the sandbox restarts. */
function getBadgeProgress({ company }: World, { id, goal }: Badge, person: Person): ExpertiseStandingTO {
  // The seed depends only on the two ids: person 3 and badge 1 give 51 + 1009 = 1060. With badge
  // ids 1 to 6, no two pairs of person and badge share a seed.
  const { number } = createRandomGenerator(person.id * 17 + id * 1009);
  // The first draw decides whether the goal is reached, the second by how much. Changing the
  // number or order of draws changes everybody's scores.
  const score = number(3) === 0 ? goal + number(300) : number(goal);
  // Rounds to one decimal: 500 of 1200 gives 416.67, then 417, then 41.7. A score above the goal
  // gives more than 100.
  const percent = Math.round((1000 * score) / goal) / 10;
  return { user: company.toUserTO(person), score, percent, expertise: score >= goal };
}

export const feature: Feature = {
  calls: (api, world) => {
    const { company } = world;

    api.get('/expertiseBadge/list', ({ user }): ExpertiseBadgeTO[] =>
      badges.map((badge) => ({
        id: badge.id,
        title: badge.title,
        hasExpertise: getBadgeProgress(world, badge, user).expertise,
      })),
    );

    api.get(
      '/expertiseBadge/user/:id',
      { schema: { params: IdParams } },
      ({ params }): ExpertiseBadgeUserTO[] => {
        const person = company.findPerson(params.id);
        if (!person) throw new HttpError(404, 'Esta pessoa não faz mais parte da empresa');
        return badges.map((badge) => ({
          expertise: getBadgeProgress(world, badge, person).expertise,
          expertiseBadge: { title: badge.title },
        }));
      },
    );

    api.get('/expertiseBadge/:id', { schema: { params: IdParams } }, ({ user, params }): ExpertiseBadgeTO => {
      const badge = badges.find(({ id }) => id === params.id);
      if (!badge) throw new HttpError(404, 'Esta expertise não existe mais');
      const own = getBadgeProgress(world, badge, user);
      // Picks a small, stable group per badge: badge 1 gets the ids 1, 24, 47 and so on.
      // Remainders without a badge of that id appear in nobody else's list. The user is left out
      // because their own standing is added below, whatever their id or score.
      const people = company.people.filter(
        (person) => person.active && person !== user && person.id % 23 === badge.id,
      );
      return {
        id: badge.id,
        title: badge.title,
        hasExpertise: own.expertise,
        goal: badge.goal,
        keywordsTO: company.findKeywordsByName(badge.keywords),
        loggedUserExpertiseBadgeUser: own,
        listExpertiseBadgeUser: [own, ...people.map((person) => getBadgeProgress(world, badge, person))].sort(
          (one, other) => other.score - one.score,
        ),
      };
    });
  },

  pods: [
    {
      group: 'Pessoas',
      position: 7,
      podType: 'expertise',
      podTypeForMobile: 'Expertise',
      title: 'Expertises',
      icon: 'fa-certificate',
    },
  ],
};
