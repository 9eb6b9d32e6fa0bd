import { Component, computed, inject, linkedSignal, signal } from '@angular/core';
import { rxResource } from '@angular/core/rxjs-interop';
import { TranslatePipe } from '@ngx-translate/core';
import { addIcons } from 'ionicons';
import { airplane, personOutline, time } from 'ionicons/icons';
import { forkJoin, map, type Observable, of, switchMap } from 'rxjs';
import { Messages } from '../../../services/overlays/messages';
import { Api, path, type Query } from '../../../services/server/api';
import { ignoreErrorIfRequestSucceeded } from '../../../services/server/request-retries';
import { DateField } from '../../../shared/form/date/date-field';
import { PodHeader } from '../../../shared/headers/pod-header';
import { EmptyCard } from '../../../shared/lists/empty-card';
import { ListContent } from '../../../shared/lists/list-content';
import { LoadStatus } from '../../../shared/lists/load-status';
import { PagedList } from '../../../shared/lists/paged-list';
import { SEARCH_DELAY_AFTER_TYPING_MS } from '../../../shared/lists/search-requests';
import { JobTitlePipe } from '../../../shared/people/name-pipes';
import { repeatWhilePageIsVisible } from '../../../shared/refresh-triggers';
import { ui } from '../../../shared/ui';
import type { LogisticFilterOptionTO, LogisticTO, LogisticUserConfirmationTO } from '../records';
import { CheckIn } from '../staff/check-in';
import { PresenceChanger, type PresenceList } from '../staff/presence-changer';
import { StaffRow } from '../staff/staff-row';

addIcons({ airplane, personOutline, time });

const PASSENGERS_PER_PAGE = 30;
const CHECK_IN_FAILED_TEXT = 'Erro ao realizar Check-In';
const FILTER_OPTIONS_MEANING_ALL = ['Todos', 'Todas'];

/** The page on which conference staff check in passengers at the airport. */
@Component({
  selector: 'page-logistic-change-flight',
  imports: [
    ui,
    DateField,
    EmptyCard,
    JobTitlePipe,
    ListContent,
    LoadStatus,
    PodHeader,
    StaffRow,
    TranslatePipe,
  ],
  templateUrl: './logistic-change-flight.html',
  styles: `
    .fields {
      grid-template-columns: repeat(auto-fit, minmax(min(100%, 200px), 1fr));
    }
    .hours {
      display: grid;
      grid-template-columns: 1fr 1fr;
      gap: 12px;
    }
    ion-searchbar {
      padding: 0;
    }
    p ion-icon {
      vertical-align: -2px;
    }
    .none {
      padding: 16px;
      color: var(--muted);
    }
    app-empty-card p {
      margin: 0;
    }
  `,
})
export class ChangeFlight {
  private readonly api = inject(Api);
  private readonly messages = inject(Messages);
  protected readonly searchDelayMs = SEARCH_DELAY_AFTER_TYPING_MS;

  /** Loads the current conference's travel record and the options of the filters. */
  protected readonly filterOptions = rxResource({
    stream: () =>
      this.api.get<LogisticTO | null>('/logistic/current').pipe(
        switchMap((current) => {
          if (!current?.id) return of(undefined);
          const { id } = current;
          const list = (of: string) =>
            this.api.getList<LogisticFilterOptionTO>(`/logistic/flight/${of}/going/list/` + path`${id}`);
          return forkJoin({
            airports: list('arrival'),
            dates: list('arrivalTime'),
            companies: list('company').pipe(map((companies) => [{ description: 'Todas' }, ...companies])),
          }).pipe(map((options) => ({ id, ...options })));
        }),
      ),
  });
  private readonly createFilterSignal = (of: 'airports' | 'dates' | 'companies') =>
    linkedSignal(() =>
      this.filterOptions.hasValue() ? this.filterOptions.value()[of].at(0)?.description : undefined,
    );
  private readonly chosenAirport = this.createFilterSignal('airports');
  private readonly chosenAirline = this.createFilterSignal('companies');
  private readonly chosenDate = this.createFilterSignal('dates');
  protected readonly filters = [
    { label: 'Aeroporto', of: 'airports', chosen: this.chosenAirport },
    { label: 'Companhia', of: 'companies', chosen: this.chosenAirline },
    { label: 'Data', of: 'dates', chosen: this.chosenDate },
  ] as const;

  private readonly startHourFilter = signal('');
  private readonly endHourFilter = signal('');
  protected readonly hourFields = [
    { label: 'Hora Início', chosen: this.startHourFilter },
    { label: 'Hora Fim', chosen: this.endHourFilter },
  ];
  /** The server can filter by hour only if a day is chosen. */
  protected readonly canFilterByHour = computed(() => !!toServerFilterValue(this.chosenDate()));
  /** The text in the search field, which is part of a passenger's name. */
  protected readonly searchUserName = signal('');

  protected readonly passengers = new PagedList<LogisticUserConfirmationTO>(
    PASSENGERS_PER_PAGE,
    (first, max) => {
      if (!this.filterOptions.hasValue()) return undefined;
      return this.loadPassengers(first, max, {
        airport: toServerFilterValue(this.chosenAirport()),
        horaInicio: this.canFilterByHour() && this.startHourFilter(),
        horaFim: this.canFilterByHour() && this.endHourFilter(),
        dateSelected: toServerFilterValue(this.chosenDate()),
        company: toServerFilterValue(this.chosenAirline()),
        searchUserName: this.searchUserName().trim(),
      });
    },
    { hidesPreviousRows: true },
  );

  private readonly presenceChanger = new PresenceChanger(new CheckIn());
  protected readonly presenceList: PresenceList<LogisticUserConfirmationTO> = {
    guests: this.passengers,
    getName: ({ logisticUser }) => logisticUser?.user?.fullName,
    isDone: ({ confirmed }) => confirmed === true,
    getChangedFields: (isDone) => ({ confirmed: isDone }),
    createRequest: (...change) => this.setConfirmed(...change),
    // A success is visible in the passenger's row, without a message.
    resultTexts: { done: '', undone: '', failure: CHECK_IN_FAILED_TEXT },
  };

  constructor() {
    // Other staff check passengers in on other devices, so the list refreshes regularly.
    repeatWhilePageIsVisible(() => this.passengers.refresh());
  }

  /** Checks in a passenger, or cancels the check-in. */
  protected async checkedUnChecked(passenger: LogisticUserConfirmationTO): Promise<void> {
    const { kind } = await this.presenceChanger.changePresence(this.presenceList, passenger);
    if (kind === 'danger') void this.messages.presentToast(CHECK_IN_FAILED_TEXT, kind);
    else this.messages.closeOutdatedToast(CHECK_IN_FAILED_TEXT);
  }

  /**
   * Gives a passenger the wanted state. The server has only a call that reverses the state, whatever it is. If a
   * colleague was faster, this call gives the passenger the wrong state and is sent again. After an error, the app asks
   * for the current state first.
   */
  private setConfirmed(
    passenger: LogisticUserConfirmationTO,
    isConfirmed: boolean,
    isSecondAttempt: boolean,
  ): Observable<unknown> {
    const reverse = this.api.put<boolean>(path`/logistic/user/confirmations/${passenger.id}`);
    const reverseIfWrong = (isConfirmedNow?: boolean) =>
      isConfirmedNow === isConfirmed ? of(isConfirmedNow) : reverse;
    const currentState = this.loadPassengers(0, PASSENGERS_PER_PAGE, {
      searchUserName: passenger.logisticUser?.user?.fullName,
    }).pipe(
      map((passengers) => passengers.find(({ id }) => id === passenger.id)),
      map((found) => found && this.presenceList.isDone(found)),
    );
    return (isSecondAttempt ? currentState.pipe(switchMap(reverseIfWrong)) : reverse).pipe(
      switchMap(reverseIfWrong),
      ignoreErrorIfRequestSucceeded(currentState, (isConfirmedNow) => isConfirmedNow === isConfirmed),
    );
  }

  private loadPassengers(
    first: number,
    max: number,
    filters: Record<string, string | false | undefined>,
  ): Observable<LogisticUserConfirmationTO[]> {
    const logisticId = this.filterOptions.hasValue() ? this.filterOptions.value().id : 0;
    const activeFilters = Object.entries(filters).filter(([, value]) => value) as [string, string][];
    const query: Query = {
      ...Object.fromEntries(activeFilters),
      typeSearch: 'DEPARTURE',
      typeFlight: 'GOING',
      first,
      max,
    };
    return this.api.getList(path`/logistic/user/confirmations/list/control/${logisticId}`, query);
  }
}

const toServerFilterValue = (option?: string) =>
  option && !FILTER_OPTIONS_MEANING_ALL.includes(option) ? option : undefined;
