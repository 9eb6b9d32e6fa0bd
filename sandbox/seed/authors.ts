import type { Company } from '../company.ts';
import type { Person } from './people.ts';
import { createRandomGenerator } from './random.ts';

const demoUserIds: Record<string, number | undefined> = { ana: 1, bruno: 2, carla: 3 };

/** Returns a function that finds an author: a demo user by first name, or a random reader from the given department. */
export function createAuthorFinder(
  company: Company,
  { pick }: Pick<ReturnType<typeof createRandomGenerator>, 'pick'>,
) {
  const others = company.people.filter(({ active, id }) => active && id > 3);
  return (name: string, readers: readonly Person[] = others): Person => {
    const person = company.findPerson(demoUserIds[name] ?? 0);
    if (person) return person;
    const colleagues = readers.filter(({ id, department }) => id > 3 && department === name);
    return pick(colleagues.length ? colleagues : readers);
  };
}
