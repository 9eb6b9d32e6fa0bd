import { computed, inject, Service, type Signal } from '@angular/core';
import { map, type Observable } from 'rxjs';
import { Navigation } from '../../navigation/navigation';
import { Account } from '../../services/account';
import { Messages } from '../../services/overlays/messages';
import { Api } from '../../services/server/api';
import { formatCalendarDay } from '../../shared/dates/calendar-day';
import { RequestList } from '../../shared/requests/request-list';
import { findRequestType, type requestTypes, statusFilters, type TimeCardRequestWrapperTO } from './records';
import { formatInDeviceTimeZone } from './time-card-dates';

/**
 * Returns the date to display for a request. A request to excuse missing hours or to add a missing punch is about a
 * certain day, so that day is displayed. For a request to change the working hours, it is the day on which the user
 * sent the request.
 */
export const formatRequestDate = ({ typeString, date }: TimeCardRequestWrapperTO): string =>
  typeString === 'GRADE_HORARIO' ? formatInDeviceTimeZone(date) : formatCalendarDay(date);

const loadTimeCardRequests = (api: Api, userId: number, forManager: boolean, query: object) =>
  api
    .get<{ data?: { list?: TimeCardRequestWrapperTO[] | null } | null } | null>(
      '/timeCard/wrapper/listManagerRequests',
      { ...query, ...(forManager ? { userId: 0, userManagerId: userId } : { userManagerId: 0, userId }) },
    )
    .pipe(map((response) => response?.data?.list ?? null));

/** Loads the newest requests of one type, either the user's own requests or those of the user's team. */
@Service()
export class NewestRequests {
  private readonly api = inject(Api);
  private readonly account = inject(Account);

  loadRequestsOfType(
    type: keyof typeof requestTypes,
    forManager: boolean,
  ): Observable<TimeCardRequestWrapperTO[]> {
    const query = { first: 0, maxResults: 20, status: '' };
    return loadTimeCardRequests(this.api, this.account.loggedUser()?.id ?? 0, forManager, query).pipe(
      map((requests) => (requests ?? []).filter(({ typeString }) => typeString === type)),
    );
  }
}

interface TimeCardRequestsOptions {
  isOffered: () => Observable<boolean>;
  status?: string;
  /** True for the requests that the user's team has sent, false for the user's own requests. */
  forManager?: boolean;
}

/** A list of requests about the time card. Create it in an injection context. */
export class TimeCardRequests extends RequestList<TimeCardRequestWrapperTO> {
  private readonly navigation = inject(Navigation);
  readonly emptyText: Signal<string>;
  private readonly getUserId: () => number;
  private readonly forManager: boolean;

  constructor({ forManager = false, ...options }: TimeCardRequestsOptions) {
    const api = inject(Api);
    const { loggedUser } = inject(Account);
    const userId = () => loggedUser()?.id ?? 0;
    super({
      ...options,
      key: ({ typeString, id }) => `${typeString} ${id}`,
      load: (query) => loadTimeCardRequests(api, userId(), forManager, query),
    });
    const messages = inject(Messages);
    this.emptyText = computed(() => {
      const filter = statusFilters.find(({ value }) => value && value === this.status())?.text;
      return filter
        ? messages.translate('Não há histórico de solicitações {{filter}}', {
            filter: messages.translate(filter),
          })
        : messages.translate('Não há histórico de solicitações');
    });
    this.getUserId = userId;
    this.forManager = forManager;
  }

  /** Opens the page of the request. The list is refreshed if the user changes the request on this page. */
  openRequest(request: TimeCardRequestWrapperTO): void {
    const page = findRequestType(request)?.page;
    const managerId = this.forManager ? this.getUserId() : undefined;
    if (page) void this.navigation.openModal(page, { id: request.id, managerId });
  }
}
