import type { ManagedUserTO, ManagerTeamTO } from '../../records/manager-team';
import type { UserTO } from '../../records/records';

/** A person in the tree: the manager with the totals of the team, or a member with their own balance of hours. */
export interface TeamTreeNode {
  id: number;
  name: string;
  photoS3: string;
  company: string;
  companyId: number;
  jobTitle: string;
  children: TeamTreeNode[];
  /** The next four fields are the totals of the team. They are set only for the team's manager. */
  usersPositive?: number;
  saldoStringPositive?: string;
  usersNegative?: number;
  saldoStringNegative?: string;
  /**
   * The next two fields are the person's own balance of hours. They are set only for members of the team. `saldoLong`
   * is missing if the balance is not available.
   */
  saldoLong?: number;
  saldoString?: string;
}

const toTeamTreeNode = ({
  id,
  name = '',
  photoS3 = '',
  company = '',
  companyId = 0,
  jobTitle = '',
}: UserTO & { companyId?: number }): TeamTreeNode => ({
  id,
  name,
  photoS3,
  company,
  companyId,
  jobTitle,
  children: [],
});

const toMemberNode = (user: ManagedUserTO): TeamTreeNode => ({
  ...toTeamTreeNode(user),
  saldoLong: user.saldoLong ?? undefined,
  saldoString: user.saldoString || 'Saldo não disponível',
});

/** Builds the tree of the user's first team. Without a manager, the members are at the top of the tree. */
export function buildTeamTree([team]: readonly ManagerTeamTO[]): TeamTreeNode[] {
  if (!team) return [];
  const {
    teamManager,
    listManagedUsers,
    usersPositive = 0,
    saldoStringPositive = '',
    usersNegative = 0,
    saldoStringNegative = '',
  } = team;
  const children = (listManagedUsers ?? []).flatMap((user) => (user?.id ? [toMemberNode(user)] : []));
  if (!teamManager?.id) return children;
  const balances = { usersPositive, saldoStringPositive, usersNegative, saldoStringNegative };
  return [{ ...toTeamTreeNode(teamManager), ...balances, children }];
}
