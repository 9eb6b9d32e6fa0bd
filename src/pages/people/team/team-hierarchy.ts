import type { TeamTO, UserTO } from '../../../records/records';

/** A team with its subteams. */
export interface TeamHierarchyNode {
  id: number;
  name: string;
  manager?: UserTO;
  parentId?: number;
  children: TeamHierarchyNode[];
}

/** Returns the root team with all its subteams. Leaves out teams that don't belong to the root team. */
export function buildTeamHierarchy(root: TeamTO, teams: readonly TeamTO[]): TeamHierarchyNode {
  // If two teams are each other's parent, adding each team only once prevents an endless loop.
  const addedIds = new Set([root.id]);
  const toNode = ({ id, name, manager, teamParentId }: TeamTO): TeamHierarchyNode => ({
    id,
    name,
    ...(manager && { manager }),
    parentId: teamParentId,
    children: teams
      .filter((team) => team.teamParentId === id && !addedIds.has(team.id) && addedIds.add(team.id))
      .map(toNode),
  });
  return toNode(root);
}
