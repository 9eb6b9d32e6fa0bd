import { Component, computed, DestroyRef, inject, input } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { TranslatePipe } from '@ngx-translate/core';
import { addIcons } from 'ionicons';
import {
  calendarOutline,
  peopleOutline,
  star,
  starOutline,
  thumbsDown,
  thumbsUp,
  timeOutline,
} from 'ionicons/icons';
import { map, type Observable, of, switchMap } from 'rxjs';
import { Navigation } from '../../../navigation/navigation';
import { toComparableText } from '../../../records/file-address';
import type { UserTO } from '../../../records/records';
import { Account } from '../../../services/account';
import { Busy } from '../../../services/overlays/busy';
import { Messages } from '../../../services/overlays/messages';
import { ReadMarks } from '../../../services/read-marks';
import { Api, path } from '../../../services/server/api';
import { isNotFoundError, isServerUnreachableError } from '../../../services/server/server-errors';
import { Tenant } from '../../../services/tenant';
import { Article } from '../../../shared/article/article';
import { ArticleExtras } from '../../../shared/article/article-extras';
import { LocalDatePipe } from '../../../shared/dates/local-date';
import { Detail } from '../../../shared/detail/detail';
import { DetailStatus } from '../../../shared/detail/detail-status';
import {
  ActionMenu,
  createDeleteAction,
  createEditAction,
  type MenuAction,
} from '../../../shared/headers/action-menu';
import { DetailHeader } from '../../../shared/headers/detail-header';
import { DEFAULT_USER_PICTURE_PATH } from '../../../shared/people/avatar';
import { PersonRow } from '../../../shared/people/person-row';
import { repeatWhilePageIsVisible } from '../../../shared/refresh-triggers';
import { StatusBadge } from '../../../shared/status-badge';
import { ui } from '../../../shared/ui';
import { getAgendaItemApiPath, participationStatuses } from '../agenda-item-kinds';
import { spansSeveralDays, toDisplayedEventDate } from '../event-period';
import type { EventParticipantTO, EventTO, GuestTO } from '../records';

addIcons({
  calendarOutline,
  peopleOutline,
  star,
  starOutline,
  thumbsDown,
  thumbsUp,
  timeOutline,
});

interface AgendaItem extends EventTO {
  /** True for a meeting between two people. Each person accepts or declines the meeting on this page. */
  isMeetingConnection?: boolean;
}

interface PeopleSection {
  heading: string;
  people: { id: number; user: UserTO; status?: string }[];
  picture: string;
  /** The address of the sponsors' banner. This section then has no people. */
  banner?: string;
}

const convertGuestsToPeople = (list: readonly (GuestTO & { id?: number; status?: string })[]) =>
  list.map(({ status, ...user }, index) => ({ id: index, user: { id: 0, ...user }, status }));

/**
 * Returns the error message, or an empty text if the event no longer exists. The page itself shows that the event is
 * missing.
 */
function getSaveErrorMessage(error: unknown): string {
  if (isNotFoundError(error)) return '';
  // If the server's response was lost, the change may have been saved, and a second attempt would undo the change. So
  // the message doesn't suggest trying again.
  return isServerUnreachableError(error) ? 'Erro de conexão. Cheque sua rede' : 'Erro ! Tente novamente.';
}

/** The details of an agenda item. Invited people accept or decline a meeting here. */
@Component({
  selector: 'page-events-detail',
  imports: [
    ui,
    ActionMenu,
    Article,
    ArticleExtras,
    DetailHeader,
    DetailStatus,
    LocalDatePipe,
    PersonRow,
    StatusBadge,
    TranslatePipe,
  ],
  templateUrl: './events-detail.html',
  styleUrl: './events-detail.scss',
})
export class EventsDetailPage {
  /** The id of the event. If it is missing or empty, the id of `selectedEvent` is used. */
  readonly id = input<number | string>();
  /** The event from the list that opened this page. Its kind determines the API path for loading the complete event. */
  readonly selectedEvent = input<EventTO>();

  private readonly account = inject(Account);
  private readonly api = inject(Api);
  private readonly busy = inject(Busy);
  private readonly destroyRef = inject(DestroyRef);
  private readonly messages = inject(Messages);
  protected readonly navigation = inject(Navigation);
  private readonly readMarks = inject(ReadMarks);
  private readonly tenant = inject(Tenant);

  protected readonly statuses = participationStatuses;
  protected readonly toDisplayDate = toDisplayedEventDate;
  protected readonly endsOnAnotherDay = spansSeveralDays;
  protected readonly areFavoriteEventsEnabled = computed(
    () => this.tenant.configuration()?.favoriteEvents === true,
  );
  private wasEventMarkedAsRead = false;

  protected readonly detail = new Detail<AgendaItem>({
    id: () => this.id() || this.selectedEvent()?.id,
    initialRecord: () => this.selectedEvent(),
    load: (id) => this.loadAgendaItem(id),
    requiredPod: 'Events',
    managerRight: 'MANAGER_EVENTS',
    onLoaded: (item) => this.markAgendaItemAsRead(item),
  });

  /** The other person of a meeting that the signed-in user has not accepted or declined yet. */
  protected readonly otherPersonOfPendingMeeting = computed(() => {
    const item = this.detail.record();
    if (!item?.isMeetingConnection) return undefined;
    const [ownParticipation, otherParticipation] = [true, false].map((isOwn) =>
      item.participants?.find(({ user }) => this.isSignedInUser(user) === isOwn),
    );
    return ownParticipation?.status === 'PENDING' ? otherParticipation?.user : undefined;
  });

  protected readonly participantSections = computed<PeopleSection[]>(() => {
    const { sponsors, eventBannerSponsors, speakersUser, externalGuest, participants } =
      this.detail.content() ?? {};
    const heading = 'Participantes';
    const picture = DEFAULT_USER_PICTURE_PATH;
    const invited = participants?.map(({ user, name, status }) => ({ ...user, name, status }));
    return [
      ...(sponsors
        ? [{ heading: 'Patrocinadores', people: convertGuestsToPeople(sponsors), picture: '' }]
        : []),
      ...(eventBannerSponsors?.path
        ? [{ heading: 'Patrocinadores', people: [], picture: '', banner: eventBannerSponsors.path }]
        : []),
      ...(speakersUser
        ? [{ heading: 'Palestrantes', people: convertGuestsToPeople(speakersUser), picture }]
        : []),
      ...(externalGuest ? [{ heading, people: convertGuestsToPeople(externalGuest), picture }] : []),
      ...(invited ? [{ heading, people: convertGuestsToPeople(invited), picture }] : []),
    ];
  });

  protected readonly eventMenuActions = computed<MenuAction[]>(() => {
    const item = this.detail.record();
    if (!item) return [];
    const canEdit = item.shortResourceType === 'event' && this.detail.isManager();
    if (!canEdit && !(item.isMeetingConnection && this.isSignedInUser(item.createdBy))) return [];
    return [
      ...(canEdit ? [createEditAction(() => this.editEvent(item))] : []),
      createDeleteAction(() =>
        this.detail.delete(this.api.send('DELETE', path`/events/${item.id}`), {
          question: 'Tem certeza que deseja excluir?',
          successMessage: 'Evento excluído com sucesso',
          errorMessage: 'Erro. Tente novamente',
        }),
      ),
    ];
  });

  constructor() {
    repeatWhilePageIsVisible(() => this.refreshIfAgendaItemChanged());
  }

  /** A refresh draws the text again and loads its pictures, so it only runs if another person has changed something. */
  private refreshIfAgendaItemChanged(): void {
    const item = this.detail.record();
    if (!item) return;
    // Opening the page has changed `newEntity` and `read`.
    const toText = (version: AgendaItem) =>
      toComparableText({ ...version, newEntity: undefined, read: undefined });
    this.loadAgendaItem(item.id)
      .pipe(takeUntilDestroyed(this.destroyRef))
      .subscribe({
        next: (latest) => toText(latest) !== toText(item) && this.detail.refresh(),
        // For example, the event may have been cancelled.
        error: () => this.detail.refresh(),
      });
  }

  protected async markAsFavorite({ id }: AgendaItem, isFavorite: boolean): Promise<void> {
    const address = isFavorite ? path`/events/favorite/mark/${id}` : path`/events/favorite/unmark/${id}`;
    const request = this.api.send('PUT', address);
    const { ok } = await this.busy.run(
      request.pipe(this.detail.recoverIfRecordShowsChange((item) => !!item.favorite === isFavorite)),
      getSaveErrorMessage,
    );
    if (!ok) return this.detail.refresh();
    this.detail.changeRecord((item) => ({ ...item, favorite: isFavorite }));
    const text = isFavorite
      ? 'Evento adicionado aos favoritos com sucesso.'
      : 'Evento removido dos favoritos com sucesso.';
    void this.messages.presentToast(text, 'success');
  }

  protected async answerMeetingInvitation(
    { id }: AgendaItem,
    inviter: UserTO,
    answer: 'confirm' | 'reject',
  ): Promise<void> {
    const status = answer === 'confirm' ? 'ACCEPTED' : 'DECLINED';
    const isAnswered = ({ participants }: AgendaItem) =>
      participants?.some(
        (participant) => this.isSignedInUser(participant.user) && participant.status === status,
      );
    const request = this.api.send('PUT', path`/events/${id}/sheduleConnect/${answer}/${inviter.id}`);
    const { ok } = await this.busy.run(
      request.pipe(this.detail.recoverIfRecordShowsChange(isAnswered)),
      getSaveErrorMessage,
    );
    if (!ok) return this.detail.refresh();
    this.detail.changeRecord((item) => ({
      ...item,
      participants: item.participants?.map((participant) =>
        this.isSignedInUser(participant.user) ? { ...participant, status } : participant,
      ),
    }));
    const text =
      answer === 'confirm'
        ? 'O convite da reunião foi ACEITO com sucesso.'
        : 'O convite da reunião foi RECUSADO com sucesso.';
    void this.messages.presentToast(text, 'success');
  }

  private async editEvent({ id }: AgendaItem): Promise<void> {
    await this.navigation.openModal('EventsFormPage', { eventId: id });
  }

  private isSignedInUser(user?: UserTO): boolean {
    return user !== undefined && user.id === this.account.loggedUser()?.id;
  }

  private loadAgendaItem(agendaItemId: number): Observable<AgendaItem> {
    const address = getAgendaItemApiPath(agendaItemId, this.id() ? undefined : this.selectedEvent());
    return this.api.get<EventTO>(address).pipe(
      switchMap((event) => {
        if (!event.requireConfirmation || !address.startsWith('/events/')) return of(event);
        return this.api
          .getList<EventParticipantTO>(path`/events/${agendaItemId}/participants`)
          .pipe(
            map((participants) =>
              participants.length === 2 ? { ...event, participants, isMeetingConnection: true } : event,
            ),
          );
      }),
    );
  }

  private markAgendaItemAsRead({ id, newEntity, read }: AgendaItem): void {
    if (!this.wasEventMarkedAsRead && (newEntity || !read))
      this.readMarks.markContentAsRead('EVENTS', 'events', id);
    this.wasEventMarkedAsRead = true;
  }
}
