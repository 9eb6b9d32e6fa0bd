/*
 * Lists the selectable working hours and remembers in memory which schedule a user has changed to.
 * A later change replaces the earlier one.
 */
import type { GradeHorarioTO } from '../../../src/pages/time-card/records.ts';
import type { Person } from '../../seed/people.ts';

/** The working hours that people can choose. */
export const schedules: readonly GradeHorarioTO[] = [
  { id: 1, horario: '08:00 - 12:00 | 13:00 - 17:48', erpCode: '0001' },
  { id: 2, horario: '07:30 - 11:30 | 12:30 - 17:18', erpCode: '0002' },
  { id: 3, horario: '06:00 - 14:00 (1º turno)', erpCode: '0101' },
  { id: 4, horario: '14:00 - 22:00 (2º turno)', erpCode: '0102' },
];

export class WorkingHoursStore {
  private readonly changedSchedules = new Map<number, GradeHorarioTO>();

  /**
   * People without a stored change get the first entry of schedules, so reordering that list
   * changes their default.
   */
  getWorkingHours({ id }: Person): GradeHorarioTO {
    return this.changedSchedules.get(id) ?? schedules[0];
  }

  setWorkingHours(userId: number, schedule: GradeHorarioTO): void {
    this.changedSchedules.set(userId, schedule);
  }
}
