import { inject, Injectable, signal } from '@angular/core';
import { firstValueFrom } from 'rxjs';
import { Api } from '../../services/api';
import { serverMessageOr } from '../../services/busy';

const REFUSED = 'A data de início não pode iniciar antes de finais de semana e feriados.';
const FAILED = serverMessageOr('Erro ao consular validade da data de início');

/**
 * Checks on which days a vacation may begin. Only the server knows weekends and holidays. It is asked once for each
 * day.
 */
@Injectable()
export class StartDays {
  private readonly api = inject(Api);
  private readonly asked = new Map<string, Promise<void>>();
  /** The error for each checked day. Empty if a vacation may begin on that day. */
  private readonly problems = signal<Readonly<Record<string, string>>>({});

  readonly problem = (day: string): string => this.problems()[day] ?? '';

  /** Resolves when the server has responded for all days. If the check of a day fails, the next call repeats it. */
  async check(days: readonly string[]): Promise<void> {
    await Promise.all(
      days.map((day) => {
        const check = this.asked.get(day) ?? this.ask(day);
        this.asked.set(day, check);
        return check;
      }),
    );
  }

  private async ask(day: string): Promise<void> {
    let problem = REFUSED;
    try {
      const dtInicio = Date.parse(`${day}T00:00:00Z`);
      const isAllowed = await firstValueFrom(
        this.api.get<boolean>('/erp/request/ferias/check/dtInicio', { dtInicio }),
      );
      if (isAllowed === true) problem = '';
    } catch (error) {
      problem = FAILED(error);
      this.asked.delete(day);
    }
    this.problems.update((problems) => ({ ...problems, [day]: problem }));
  }
}
