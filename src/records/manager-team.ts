import type { UserTO } from './records';

/** Somebody led, with the hours that they have worked too many, or too few. */
export interface ManagedUserTO extends UserTO {
  companyId?: number;
  saldoLong?: number | null;
  /** The same as text. */
  saldoString?: string | null;
}

/** A team as the person who leads it sees it. */
export interface ManagerTeamTO {
  teamManager?: (UserTO & { companyId?: number }) | null;
  /** How many have worked too much, and how much that is. */
  usersPositive?: number;
  saldoStringPositive?: string;
  usersNegative?: number;
  saldoStringNegative?: string;
  listManagedUsers?: (ManagedUserTO | null)[] | null;
}
