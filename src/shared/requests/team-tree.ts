import type { ManagedUserTO, ManagerTeamTO } from '../../records/manager-team';
import type { UserTO } from '../../records/records';

/** Somebody in the tree of a team: whoever leads it, with the balances of all, or one of those led. */
export interface TeamTreeNode {
  id: number;
  name: string;
  photoS3: string;
  company: string;
  companyId: number;
  jobTitle: string;
  children: TeamTreeNode[];
  /** Whoever leads the team has these. */
  usersPositive?: number;
  saldoStringPositive?: string;
  usersNegative?: number;
  saldoStringNegative?: string;
  /** Those who are led have these. Without a balance the number is missing. */
  saldoLong?: number;
  saldoString?: string;
}

const nodeOf = ({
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

const memberOf = (user: ManagedUserTO): TeamTreeNode => ({
  ...nodeOf(user),
  saldoLong: user.saldoLong ?? undefined,
  saldoString: user.saldoString || 'Saldo não disponível',
});

/** The first team of the user's; where nobody is named who leads it, its members stand alone. */
export function teamTree([team]: readonly ManagerTeamTO[]): TeamTreeNode[] {
  if (!team) return [];
  const {
    teamManager,
    listManagedUsers,
    usersPositive = 0,
    saldoStringPositive = '',
    usersNegative = 0,
    saldoStringNegative = '',
  } = team;
  const children = (listManagedUsers ?? []).flatMap((user) => (user?.id ? [memberOf(user)] : []));
  if (!teamManager?.id) return children;
  const balances = { usersPositive, saldoStringPositive, usersNegative, saldoStringNegative };
  return [{ ...nodeOf(teamManager), ...balances, children }];
}
