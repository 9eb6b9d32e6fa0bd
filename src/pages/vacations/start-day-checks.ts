import { inject, Injectable, signal } from '@angular/core';
import { firstValueFrom } from 'rxjs';
import { Api } from '../../services/server/api';
import { serverMessageOr } from '../../services/server/server-errors';

const START_DAY_REFUSED_TEXT = 'A data de início não pode iniciar antes de finais de semana e feriados.';
const toStartDayError = serverMessageOr('Erro ao consular validade da data de início');

/**
 * Checks whether a vacation may begin on a certain day. The server decides this, because it knows the holidays. Each
 * day is checked only once.
 */
@Injectable()
export class StartDayChecks {
  private readonly api = inject(Api);
  private readonly checksByDay = new Map<string, Promise<void>>();
  /** The error message for each checked day. An empty text means that a vacation may begin on this day. */
  private readonly errorsByStartDay = signal<Readonly<Record<string, string>>>({});

  readonly getError = (day: string): string => this.errorsByStartDay()[day] ?? '';

  /** Resolves when the server has checked all days. If a check fails, the next call repeats it. */
  async checkIfVacationCanStartOnDays(days: readonly string[]): Promise<void> {
    await Promise.all(
      days.map((day) => {
        const check = this.checksByDay.get(day) ?? this.askServerIfVacationCanStartOn(day);
        this.checksByDay.set(day, check);
        return check;
      }),
    );
  }

  private async askServerIfVacationCanStartOn(day: string): Promise<void> {
    let problem = START_DAY_REFUSED_TEXT;
    try {
      const dtInicio = Date.parse(`${day}T00:00:00Z`);
      const isAllowed = await firstValueFrom(
        this.api.get<boolean>('/erp/request/ferias/check/dtInicio', { dtInicio }),
      );
      if (isAllowed === true) problem = '';
    } catch (error) {
      problem = toStartDayError(error);
      this.checksByDay.delete(day);
    }
    this.errorsByStartDay.update((problems) => ({ ...problems, [day]: problem }));
  }
}
