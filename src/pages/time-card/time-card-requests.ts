import { inject } from '@angular/core';
import { map, type Observable } from 'rxjs';
import { Navigation } from '../../navigation/navigation';
import { Account } from '../../services/account';
import { Api } from '../../services/api';
import { RequestList } from '../../shared/requests/request-list';
import { calendarDay } from '../../shared/dates/calendar-day';
import { momentText } from './month-day';
import { type TimeCardRequestWrapperTO, typeOf } from './records';

/** The day that a request is about; other working hours are about none, and have the day when they were asked for. */
export const dayOfRequest = ({ typeString, date }: TimeCardRequestWrapperTO): string =>
  typeString === 'GRADE_HORARIO' ? momentText(date) : calendarDay(date);

interface Whose {
  isOffered: () => Observable<boolean>;
  status?: string;
  /** Those on which the user decides, in place of the user's own. */
  forManager?: boolean;
}

/** Requests of all three kinds. Make it where the screen is set up. */
export class TimeCardRequests extends RequestList<TimeCardRequestWrapperTO> {
  private readonly navigation = inject(Navigation);
  private readonly userId: () => number;
  private readonly forManager: boolean;

  constructor({ forManager = false, ...options }: Whose) {
    const api = inject(Api);
    const { loggedUser } = inject(Account);
    const userId = () => loggedUser()?.id ?? 0;
    super({
      ...options,
      key: ({ typeString, id }) => `${typeString} ${id}`,
      load: (part) =>
        api
          .get<{ data?: { list?: TimeCardRequestWrapperTO[] | null } | null } | null>(
            '/timeCard/wrapper/listManagerRequests',
            forManager
              ? { ...part, userId: 0, userManagerId: userId() }
              : { ...part, userManagerId: 0, userId: userId() },
          )
          .pipe(map((answer) => answer?.data?.list ?? null)),
    });
    this.userId = userId;
    this.forManager = forManager;
  }

  /** Whatever is done there brings this list up to date. */
  open(request: TimeCardRequestWrapperTO): void {
    const page = typeOf(request)?.page;
    const managerId = this.forManager ? this.userId() : undefined;
    if (page) void this.navigation.openModal(page, { id: request.id, managerId });
  }
}
