import { expect, it } from 'vitest';
import type { TeamTO } from '../../../records/records';
import { buildTeamHierarchy, type TeamHierarchyNode } from './team-hierarchy';

const team = (id: number, teamParentId?: number): TeamTO => ({ id, name: `Team ${id}`, teamParentId });
const toNestedIds = ({ id, children }: TeamHierarchyNode): unknown => [id, ...children.map(toNestedIds)];

it.each([
  [
    'contains subteams at any depth',
    [team(2, 1), team(3, 2), team(4, 3), team(5, 4)],
    [1, [2, [3, [4, [5]]]]],
  ],
  [
    'contains a subteam that the server lists before its parent team',
    [team(4, 3), team(3, 2), team(2, 1)],
    [1, [2, [3, [4]]]],
  ],
  [
    'leaves out teams that do not belong to the root team',
    [team(1), team(2, 1), team(9), team(8, 9)],
    [1, [2]],
  ],
  [
    'contains each team only once if the parent ids form a circle',
    [team(1, 3), team(2, 1), team(3, 2), team(2, 3)],
    [1, [2, [3]]],
  ],
])('the team hierarchy %s', (_, teams, expected) => {
  expect(toNestedIds(buildTeamHierarchy(team(1), teams))).toEqual(expected);
});
