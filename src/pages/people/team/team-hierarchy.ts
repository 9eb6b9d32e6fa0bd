import type { TeamTO, UserTO } from '../../../records/records';

/** A team with the teams below it. */
export interface TeamHierarchyNode {
  id: number;
  name: string;
  manager?: UserTO;
  parentId?: number;
  children: TeamHierarchyNode[];
}

/** The hierarchy below the root team, in the order of the list; teams of other hierarchies stay out. */
export function teamHierarchy(root: TeamTO, teams: readonly TeamTO[]): TeamHierarchyNode {
  // A team that stands among its own parents is shown once.
  const seen = new Set([root.id]);
  const build = ({ id, name, manager, teamParentId }: TeamTO): TeamHierarchyNode => ({
    id,
    name,
    ...(manager && { manager }),
    parentId: teamParentId,
    children: teams
      .filter((team) => team.teamParentId === id && !seen.has(team.id) && seen.add(team.id))
      .map(build),
  });
  return build(root);
}
