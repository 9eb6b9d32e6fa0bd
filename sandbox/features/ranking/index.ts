/*
 * Serves a points ranking of the whole company and one for each campaign, without storing any
 * points. Scores are computed anew for every request from the ids of the person and the campaign;
 * the list is then sorted, numbered and cut to the wanted length.
 */
import Type from 'typebox';
import type { RankingRuleTO, RankingTO, RankUserTO } from '../../../src/pages/skills/records.ts';
import { DAY_MS } from '../../clock.ts';
import { type Feature, HttpError } from '../../feature.ts';
import { IdParams } from '../../schemas.ts';
import type { Person } from '../../seed/people.ts';
import { createRandomGenerator } from '../../seed/random.ts';
import type { World } from '../../world.ts';

const rules: RankingRuleTO[] = [
  { description: 'Publicar na timeline', points: 5 },
  { description: 'Comentar uma notícia, um vídeo ou uma postagem', points: 2 },
  { description: 'Responder uma enquete que vale ponto', points: 10 },
  { description: 'Escrever ou atualizar uma página do manual', points: 15 },
  { description: 'Participar de um evento', points: 20 },
];

/**
 * `people` is an interval, not a number of people: with 7, the ids 1, 2, 3, 7, 14 and so on take
 * part. Campaign ids start at 1, which leaves 0 for the general ranking.
 */
const campaigns = [
  { title: 'Verão sem Acidentes', goal: 50_000, percent: 62.5, days: 37, people: 7 },
  { title: 'Ideias que Economizam', goal: 20_000, percent: 88, days: 6, people: 11 },
  { title: 'Semana do Voluntariado', goal: 8_000, percent: 112, days: -40, people: 13 },
].map((campaign, i) => ({ ...campaign, id: i + 1 }));

/** Returns the people with the most points first. Each campaign has its own points. */
function rankPeopleByPoints({ company }: World, campaignId: number, participantInterval = 1): RankUserTO[] {
  // The seed depends only on the two ids, so no score has to be stored: person 3 in campaign 2 has
  // the seed 93 + 15838 = 15931.
  const points = ({ id }: Person) => 40 + createRandomGenerator(id * 31 + campaignId * 7919).number(900);
  // `filter` makes a new array, so sorting leaves `company.people` in its order. Equal scores
  // still get different ranks.
  return company.people
    .filter(({ active, id }) => active && (id < 4 || id % participantInterval === 0))
    .map((person) => ({ person, score: points(person) }))
    .sort((one, other) => other.score - one.score)
    .map(({ person, score }, i) => ({ rank: i + 1, score, user: company.toUserTO(person) }));
}

const toRankingTO = ({ id, title, goal, percent, days }: (typeof campaigns)[number]): RankingTO => ({
  id,
  title,
  goal,
  percent,
  daysLeft: days,
  endDate: Date.now() + days * DAY_MS,
});

export const feature: Feature = {
  calls: (api, world) => {
    api.get('/ranking/geral', () => rankPeopleByPoints(world, 0).slice(0, 50));
    api.get('/ranking/list', () => campaigns.map(toRankingTO));
    api.get('/ranking/rules', () => rules);

    const Size = Type.Object({ sizeRankUsers: Type.Optional(Type.Integer({ minimum: 0 })) });
    api.get(
      '/ranking/:id',
      { schema: { params: IdParams, querystring: Size } },
      ({ user, params, query }) => {
        const campaign = campaigns.find(({ id }) => id === params.id);
        if (!campaign) throw new HttpError(404, 'Esta campanha não existe mais');
        const all = rankPeopleByPoints(world, campaign.id, campaign.people);
        // Searched before the list is cut, so that users below the cut still see their own place.
        // It is missing if they don't take part.
        const own = all.find((place) => place.user?.id === user.id);
        return {
          ...toRankingTO(campaign),
          selectedUser: own ? { ...own, rank: { rank: own.rank } } : null,
          rankCampaignUsers: all.slice(0, query.sizeRankUsers ?? 10),
        };
      },
    );
  },

  pods: [
    {
      group: 'Pessoas',
      position: 8,
      podType: 'ranking',
      podTypeForMobile: 'Ranking',
      title: 'Ranking',
      icon: 'fa-trophy',
    },
  ],
};
