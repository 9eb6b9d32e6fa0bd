import type { ExpertiseBadgeUserTO } from '../../src/pages/people/records.ts';
import type { Family } from '../family.ts';
import { ById } from '../schemas.ts';
import { random } from '../seed/random.ts';

const titles = [
  'Mestre do Molho',
  'Guardião da Segurança',
  'Mentor',
  'Voz do Cliente',
  'Zero Desperdício',
  'Dados na Ponta da Língua',
];

export const family: Family = {
  calls: (api) => {
    api.get(
      '/expertiseBadge/user/:id',
      { schema: { params: ById } },
      ({ params }): ExpertiseBadgeUserTO[] => {
        const { number } = random(params.id * 17);
        return titles.map((title) => ({ expertise: number(3) === 0, expertiseBadge: { title } }));
      },
    );
  },
};
