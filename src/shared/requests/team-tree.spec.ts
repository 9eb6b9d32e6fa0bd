import { expect, it } from 'vitest';
import { buildTeamTree } from './team-tree';

const members = [{ id: 2, name: 'ANA', saldoLong: -30, saldoString: '-00:30' }, null, { id: 0 }, { id: 3 }];

it('puts the members of the first team below their manager, in the order of the server', () => {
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

it('keeps the remaining people when the server leaves out the manager or the members', () => {
  expect(buildTeamTree([])).toEqual([]);
  expect(buildTeamTree([{ teamManager: { id: 1 }, listManagedUsers: null }])).toMatchObject([
    { children: [] },
  ]);
  expect(buildTeamTree([{ listManagedUsers: members }]).map(({ id }) => id)).toEqual([2, 3]);
});
