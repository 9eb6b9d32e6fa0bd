import type { Person } from '../../seed/people.ts';

/** Demo users who can't recover their password in the usual way. */
export const usersWithoutPasswordRecovery = {
  inactive: 'davi.prado',
  /** Has neither a phone number nor an e-mail address. */
  unreachable: 'elisa.prado',
  /** Has no birthday on record. */
  incomplete: 'flora.prado',
} as const;

export function addUsersWithoutPasswordRecovery(people: Person[]): void {
  const change = (person: Person | undefined, username: string, changes: Partial<Person>) => {
    const [firstName, lastName] = username.split('.').map((name) => name[0].toUpperCase() + name.slice(1));
    const name = `${firstName} ${lastName}`.toUpperCase();
    const email = `${username}@serraclara.example`;
    if (person)
      Object.assign(person, { username, firstName, lastName, name, fullName: name, email }, changes);
  };
  change(people.at(-1), usersWithoutPasswordRecovery.inactive, { active: false });
  change(people.at(-2), usersWithoutPasswordRecovery.unreachable, { email: '', mobilePhone: '' });
  change(people.at(-3), usersWithoutPasswordRecovery.incomplete, { birthday: '' });
}
