/*
 * Answers who leads whom and summarises a leader's team with its working time balances. The
 * handlers ask company about the signed-in user and store nothing themselves. Balances are
 * computed from a person's id when needed, then split by sign, summed and formatted.
 */
import type { ManagerTeamTO } from '../../../src/records/manager-team.ts';
import type { Api } from '../../feature.ts';
import type { Person } from '../../seed/people.ts';
import { createRandomGenerator } from '../../seed/random.ts';
import type { World } from '../../world.ts';
import { formatMinutes } from './days.ts';

/**
 * A draw of 300 becomes 300 - 480 = -180 minutes. The generator is built anew from the id on each
 * call, because the team endpoint computes a person's balance more than once and the totals must
 * match the single entries.
 */
const getWorkingTimeBalanceInMinutes = ({ id }: Person): number =>
  createRandomGenerator(id).number(20 * 60) - 8 * 60;

/**
 * The initial 0 gives an empty group a total of 0. Without it, reduce throws on an empty array.
 */
const sumMinutes = (minutes: number[]): number => minutes.reduce((total, next) => total + next, 0);

/** Registers the calls about managers, their teams and the balances of working time. */
export function registerTimeCardTeamEndpoints(api: Api, { company }: World): void {
  api.get('/timeCard/isUserManager', ({ user }) => company.listTeamMembersOf(user).length > 0);
  api.get('/timeCard/countUsersManaged', ({ user }) => company.listTeamMembersOf(user).length);
  api.get('/timeCard/hasManagerByUserId', ({ user }) => !!company.findManagerOf(user));
  api.get('/timeCard/myManager', ({ user }) => {
    const leader = company.findManagerOf(user);
    return leader ? { id: leader.id } : null;
  });
  api.get('/timeCard/loadTimeCardManagerTeam', ({ user }): ManagerTeamTO[] => {
    const led = company.listTeamMembersOf(user);
    if (!led.length) return [];
    const balances = led.map(getWorkingTimeBalanceInMinutes);
    // Zero counts as positive, so the two groups together cover the whole team.
    const positive = balances.filter((balance) => balance >= 0);
    const negative = balances.filter((balance) => balance < 0);
    return [
      {
        teamManager: { ...company.toUserTO(user), companyId: user.companyId },
        usersPositive: positive.length,
        saldoStringPositive: formatMinutes(sumMinutes(positive)),
        usersNegative: negative.length,
        saldoStringNegative: formatMinutes(sumMinutes(negative)),
        listManagedUsers: led.map((person) => ({
          ...company.toUserTO(person),
          companyId: person.companyId,
          saldoLong: getWorkingTimeBalanceInMinutes(person),
          saldoString: formatMinutes(getWorkingTimeBalanceInMinutes(person)),
        })),
      },
    ];
  });
}
