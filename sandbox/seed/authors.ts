import type { Company } from '../company.ts';
import type { Person } from './people.ts';
import { random } from './random.ts';

const known: Record<string, number | undefined> = { ana: 1, bruno: 2, carla: 3 };

/** Finds who writes: one of the three to sign in as, or somebody of an area. */
export function authors(company: Company, { pick }: Pick<ReturnType<typeof random>, 'pick'>) {
  return (name: string): Person => {
    const person = company.person(known[name] ?? 0);
    if (person) return person;
    const active = company.people.filter((person) => person.active && person.id > 3);
    const colleagues = active.filter(({ department }) => department === name);
    return pick(colleagues.length ? colleagues : active);
  };
}
