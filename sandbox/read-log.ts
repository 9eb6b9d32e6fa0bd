import type { AuditPointTO, AuditReaderTO } from '../src/records/records.ts';
import { DAY_MS, getDayStart } from './clock.ts';
import type { Person } from './seed/people.ts';

interface ReadEntry {
  personId: number;
  readOn: number;
}

/**
 * Records who has read which content, and when. So users see which content is new to them, and managers see who has
 * read an article.
 */
export class ReadLog {
  private readonly entriesByContent = new Map<string, ReadEntry[]>();

  /** `contentKind` is the name that the app sends to "/audit/report", for example "news" or "PhotoBook". */
  listReadEntries(contentKind: string, contentId: number): ReadEntry[] {
    const key = `${contentKind} ${contentId}`;
    let readings = this.entriesByContent.get(key);
    if (!readings) this.entriesByContent.set(key, (readings = []));
    return readings;
  }

  addReaderOfContent(contentKind: string, contentId: number, personId: number, readOn = Date.now()): void {
    this.listReadEntries(contentKind, contentId).push({ personId, readOn });
  }

  hasPersonRead(contentKind: string, contentId: number, personId: number): boolean {
    return this.listReadEntries(contentKind, contentId).some((reading) => reading.personId === personId);
  }

  /** Counts the readers of each day, from the first day on which somebody read the content to the last. */
  countReadersByDay(contentKind: string, contentId: number): AuditPointTO[] {
    const days = new Map<number, number>();
    for (const { readOn } of this.listReadEntries(contentKind, contentId)) {
      const day = getDayStart(0, readOn);
      days.set(day, (days.get(day) ?? 0) + 1);
    }
    const first = Math.min(...days.keys());
    const count = days.size ? Math.round((Math.max(...days.keys()) - first) / DAY_MS) + 1 : 0;
    return Array.from({ length: count }, (_, i) => {
      const date = first + i * DAY_MS;
      return { date, count: days.get(date) ?? 0 };
    });
  }

  /** Returns the readers, the latest first. */
  listReaders(contentKind: string, id: number, people: readonly Person[]): AuditReaderTO[] {
    return [...this.listReadEntries(contentKind, id)]
      .sort((one, other) => other.readOn - one.readOn)
      .flatMap(({ personId, readOn }) => {
        const person = people.find(({ id }) => id === personId);
        return person
          ? [{ id: personId, fullName: `${person.firstName} ${person.lastName}`, regDate: readOn }]
          : [];
      });
  }
}
