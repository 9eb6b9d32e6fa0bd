import type { ManagerTeamTO } from '../../../src/records/manager-team.ts';
import type { Api } from '../../family.ts';
import type { Person } from '../../seed/people.ts';
import { random } from '../../seed/random.ts';
import type { World } from '../../world.ts';
import { written } from './days.ts';

/** Minutes that somebody has worked too many, or too few. */
const balanceOf = ({ id }: Person): number => random(id).number(20 * 60) - 8 * 60;

const sum = (minutes: number[]): number => minutes.reduce((sum, balance) => sum + balance, 0);

/** Who leads whom, and how many hours each has worked too many or too few. */
export function teamCalls(api: Api, { company }: World): void {
  api.get('/timeCard/isUserManager', ({ user }) => company.ledBy(user).length > 0);
  api.get('/timeCard/countUsersManaged', ({ user }) => company.ledBy(user).length);
  api.get('/timeCard/hasManagerByUserId', ({ user }) => !!company.leaderOf(user));
  api.get('/timeCard/myManager', ({ user }) => {
    const leader = company.leaderOf(user);
    return leader ? { id: leader.id } : null;
  });
  api.get('/timeCard/loadTimeCardManagerTeam', ({ user }): ManagerTeamTO[] => {
    const led = company.ledBy(user);
    if (!led.length) return [];
    const balances = led.map(balanceOf);
    const positive = balances.filter((balance) => balance >= 0);
    const negative = balances.filter((balance) => balance < 0);
    return [
      {
        teamManager: { ...company.userTO(user), companyId: user.companyId },
        usersPositive: positive.length,
        saldoStringPositive: written(sum(positive)),
        usersNegative: negative.length,
        saldoStringNegative: written(sum(negative)),
        listManagedUsers: led.map((person) => ({
          ...company.userTO(person),
          companyId: person.companyId,
          saldoLong: balanceOf(person),
          saldoString: written(balanceOf(person)),
        })),
      },
    ];
  });
}
