import { Component, computed, inject, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import dayjs from 'dayjs';
import utc from 'dayjs/plugin/utc';
import { addIcons } from 'ionicons';
import { star, starOutline } from 'ionicons/icons';
import { of, switchMap } from 'rxjs';
import { Navigation } from '../../../navigation/navigation';
import type { UserTO } from '../../../records/records';
import { Busy } from '../../../services/overlays/busy';
import { Messages } from '../../../services/overlays/messages';
import { Api, path } from '../../../services/server/api';
import { Detail } from '../../../shared/detail/detail';
import { DetailStatus } from '../../../shared/detail/detail-status';
import { FactRow } from '../../../shared/fact-row';
import { DetailHeader } from '../../../shared/headers/detail-header';
import { ColleagueRow } from '../../../shared/people/colleague-row';
import { PresenceIcon } from '../../../shared/presence-icon';
import { SpanHtml } from '../../../shared/text/span-html';
import { ui } from '../../../shared/ui';
import type { MeetingConferenceTO, MeetingTO } from '../records';

dayjs.extend(utc);
addIcons({ star, starOutline });

interface PersonGroup {
  heading: string;
  /** True for guests. Their names are displayed as the server returns them. */
  areGuests: boolean;
  people: { id: number; user: UserTO; status?: string }[];
}

const listGuestsOfAppointments = (
  list: MeetingConferenceTO['listMeetingFreeAppointments'] = [],
): PersonGroup['people'] =>
  list.flatMap(({ status, meetingInvitee }) =>
    meetingInvitee?.user ? [{ id: meetingInvitee.user.id, user: meetingInvitee.user, status }] : [],
  );

/** The details of a conference session, with its speakers and guests. */
@Component({
  selector: 'page-meeting-conference-detail',
  imports: [ui, ColleagueRow, DetailHeader, DetailStatus, FactRow, PresenceIcon, SpanHtml, TranslatePipe],
  templateUrl: './meeting-conference-detail.html',
  styles: `
    header {
      padding: 16px 16px 4px;
      overflow-wrap: anywhere;
    }
    h1 {
      margin-bottom: 8px;
    }
  `,
})
export class MeetingConferenceDetailPage {
  readonly selectedConference = input<MeetingConferenceTO>();
  readonly selectedMeeting = input<MeetingTO>();

  private readonly api = inject(Api);
  private readonly busy = inject(Busy);
  private readonly messages = inject(Messages);
  protected readonly navigation = inject(Navigation);

  protected readonly detail = new Detail<MeetingConferenceTO>({
    id: () => this.selectedConference()?.id,
    initialRecord: () => this.selectedConference(),
    load: (id) => this.api.get(path`/meeting/${this.selectedMeeting()?.id ?? 0}/conference/${id}`),
  });

  protected readonly formattedSessionDate = computed(() => {
    const date = this.detail.content()?.conferenceDate;
    // The conference uses Brasília time (UTC-3), even if the device has another time zone.
    return date
      ? dayjs(date).utcOffset(-3).format(this.messages.translate('ddd - DD [de] MMM [de] YYYY'))
      : '';
  });
  protected readonly speakerAndGuestGroups = computed<PersonGroup[]>(() => {
    const session = this.detail.content();
    const speakers = (session?.speakers ?? []).map((user) => ({ id: user.id, user }));
    const [scheduled, extras] = [session?.listMeetingAppointments, session?.listMeetingFreeAppointments];
    return [
      { heading: 'Palestrantes', areGuests: false, people: speakers },
      { heading: 'Participantes Agendados', areGuests: true, people: listGuestsOfAppointments(scheduled) },
      { heading: 'Participantes Extras', areGuests: true, people: listGuestsOfAppointments(extras) },
    ].filter(({ people }) => people.length > 0);
  });

  protected async addToFavourite(): Promise<void> {
    const favorite = !this.detail.content()?.favorite;
    const toggleRequest = this.api.put<boolean>(path`/meeting/conference/${this.detail.id() ?? 0}/favorite`);
    const request = toggleRequest.pipe(
      // The server call switches between "favourite" and "not favourite". If the user had already changed this on
      // another device, the conference session now has the wrong state, so the call is sent again.
      switchMap((isFavouriteNow) => (isFavouriteNow === !favorite ? toggleRequest : of(isFavouriteNow))),
      this.detail.recoverIfRecordShowsChange((session) => !!session.favorite === favorite),
    );
    const { ok } = await this.busy.run(request, 'Erro ! Tente novamente.');
    if (ok) this.detail.changeRecord((session) => ({ ...session, favorite }));
  }
}
