import type { UserTO } from './records';

/** A member of the manager's team, with the balance of overtime and missed hours. */
export interface ManagedUserTO extends UserTO {
  companyId?: number;
  saldoLong?: number | null;
  /** The balance as a text, such as "-00:30". */
  saldoString?: string | null;
}

/** A team as its manager sees it. */
export interface ManagerTeamTO {
  teamManager?: (UserTO & { companyId?: number }) | null;
  /**
   * The number of people with overtime, and the sum of their hours. The two `Negative` fields contain the same numbers
   * for missed hours.
   */
  usersPositive?: number;
  saldoStringPositive?: string;
  usersNegative?: number;
  saldoStringNegative?: string;
  listManagedUsers?: (ManagedUserTO | null)[] | null;
}
