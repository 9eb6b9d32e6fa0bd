import type { ManagerTeamTO } from '../../../src/records/manager-team.ts';
import type { Api } from '../../feature.ts';
import type { Person } from '../../seed/people.ts';
import { createRandom } from '../../seed/random.ts';
import type { World } from '../../world.ts';
import { written } from './days.ts';

/** The person's balance of working time, in minutes. */
const balanceOf = ({ id }: Person): number => createRandom(id).number(20 * 60) - 8 * 60;

const sum = (minutes: number[]): number => minutes.reduce((sum, balance) => sum + balance, 0);

/** Registers the calls about managers, their teams and the balances of working time. */
export function teamCalls(api: Api, { company }: World): void {
  api.get('/timeCard/isUserManager', ({ user }) => company.listLedPeople(user).length > 0);
  api.get('/timeCard/countUsersManaged', ({ user }) => company.listLedPeople(user).length);
  api.get('/timeCard/hasManagerByUserId', ({ user }) => !!company.findLeader(user));
  api.get('/timeCard/myManager', ({ user }) => {
    const leader = company.findLeader(user);
    return leader ? { id: leader.id } : null;
  });
  api.get('/timeCard/loadTimeCardManagerTeam', ({ user }): ManagerTeamTO[] => {
    const led = company.listLedPeople(user);
    if (!led.length) return [];
    const balances = led.map(balanceOf);
    const positive = balances.filter((balance) => balance >= 0);
    const negative = balances.filter((balance) => balance < 0);
    return [
      {
        teamManager: { ...company.toUserTO(user), companyId: user.companyId },
        usersPositive: positive.length,
        saldoStringPositive: written(sum(positive)),
        usersNegative: negative.length,
        saldoStringNegative: written(sum(negative)),
        listManagedUsers: led.map((person) => ({
          ...company.toUserTO(person),
          companyId: person.companyId,
          saldoLong: balanceOf(person),
          saldoString: written(balanceOf(person)),
        })),
      },
    ];
  });
}
