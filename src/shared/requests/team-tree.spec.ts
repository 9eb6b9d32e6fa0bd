import { expect, it } from 'vitest';
import { buildTeamTree } from './team-tree';

const members = [{ id: 2, name: 'ANA', saldoLong: -30, saldoString: '-00:30' }, null, { id: 0 }, { id: 3 }];

it('buildTeamTree puts the members of a team below their manager', () => {
  const [manager, ...others] = buildTeamTree([
    { teamManager: { id: 1, name: 'BRUNO' }, usersNegative: 1, listManagedUsers: members },
    { teamManager: { id: 9 } },
  ]);
  expect(others).toEqual([]);
  expect(manager).toMatchObject({ id: 1, name: 'BRUNO', usersNegative: 1, saldoStringPositive: '' });
  expect(manager.children).toMatchObject([
    { id: 2, saldoLong: -30, saldoString: '-00:30' },
    { id: 3, saldoLong: undefined, saldoString: 'Saldo não disponível' },
  ]);
});

it('buildTeamTree keeps the members of a team if the server returns no manager', () => {
  expect(buildTeamTree([])).toEqual([]);
  expect(buildTeamTree([{ teamManager: { id: 1 }, listManagedUsers: null }])).toMatchObject([
    { children: [] },
  ]);
  expect(buildTeamTree([{ listManagedUsers: members }]).map(({ id }) => id)).toEqual([2, 3]);
});
