import { inject, Injectable, signal } from '@angular/core';
import { firstValueFrom } from 'rxjs';
import { Api } from '../../services/api';
import { serverMessageOr } from '../../services/busy';

const REFUSED = 'A data de início não pode iniciar antes de finais de semana e feriados.';
const FAILED = serverMessageOr('Erro ao consular validade da data de início');

/** On which days a vacation may begin: the server knows weekends and holidays, and is asked once for each. */
@Injectable()
export class StartDays {
  private readonly api = inject(Api);
  private readonly asked = new Map<string, Promise<void>>();
  /** What speaks against a day; nothing, if it may begin one. */
  private readonly problems = signal<Readonly<Record<string, string>>>({});

  readonly problem = (day: string): string => this.problems()[day] ?? '';

  /** Settles when the server has answered for all of them. Where it could not be asked, the next call does so again. */
  async check(days: readonly string[]): Promise<void> {
    await Promise.all(
      days.map((day) => {
        const answer = this.asked.get(day) ?? this.ask(day);
        this.asked.set(day, answer);
        return answer;
      }),
    );
  }

  private async ask(day: string): Promise<void> {
    let problem = REFUSED;
    try {
      const dtInicio = Date.parse(`${day}T00:00:00Z`);
      const isGood = await firstValueFrom(
        this.api.get<boolean>('/erp/request/ferias/check/dtInicio', { dtInicio }),
      );
      if (isGood === true) problem = '';
    } catch (error) {
      problem = FAILED(error);
      this.asked.delete(day);
    }
    this.problems.update((problems) => ({ ...problems, [day]: problem }));
  }
}
