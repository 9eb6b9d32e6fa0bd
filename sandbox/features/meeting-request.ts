import Type from 'typebox';
import { type Feature, HttpError } from '../feature.ts';
import { Id, Keyword, Nullable } from '../schemas.ts';
import { createRandomGenerator } from '../seed/random.ts';
import type { World } from '../world.ts';
import { type AgendaItem, AgendaStore } from './events/agenda.ts';

const MEETING_HOURS = ['08:30', '09:00', '10:30', '11:00', '14:00', '14:30', '16:00', '17:00'];

const HALF_HOUR_MS = 30 * 60_000;

/** Finds the half hours in which a person is free. Colleagues can request a meeting only at these times. */
export class MeetingRequests {
  private readonly world: World;

  constructor(world: World) {
    this.world = world;
  }

  listFreeHours(personId: number, day: string): { startHourString: string; endHourString: string }[] {
    const weekday = new Date(`${day}T12:00:00Z`).getUTCDay();
    if (weekday === 0 || weekday === 6) return [];
    const { number } = createRandomGenerator(personId * 13 + Number(day.replaceAll('-', '')));
    return MEETING_HOURS.filter(
      (hour) => number(3) > 0 && this.isPersonFree(personId, toTimestamp(day, hour)),
    ).map((hour) => {
      const [hours, minutes] = hour.split(':').map(Number);
      const end = hours * 60 + minutes + 30;
      const text = [end / 60, end % 60].map((part) => String(Math.floor(part)).padStart(2, '0')).join(':');
      return { startHourString: hour, endHourString: text };
    });
  }

  /** Returns the requested time as a timestamp, or fails if it is no longer free. */
  getStartTimeIfFree(personId: number, start: string): number {
    const [day, hour] = [start.slice(0, 10), start.slice(11, 16)];
    if (!this.listFreeHours(personId, day).some(({ startHourString }) => startHourString === hour))
      throw new HttpError(409, 'Este horário acabou de ser ocupado. Escolha outro.');
    return toTimestamp(day, hour);
  }

  private isPersonFree(personId: number, start: number): boolean {
    const isBusy = ({ participants, ...item }: AgendaItem) =>
      ['ACCEPTED', 'PENDING'].includes(participants.get(personId) ?? '') &&
      item.start < start + HALF_HOUR_MS &&
      item.end > start;
    return start > Date.now() && !this.world.get(AgendaStore).all.some(isBusy);
  }
}

/** Converts a day and an hour in Brasília time to a timestamp. */
const toTimestamp = (day: string, hour: string) => Date.parse(`${day}T${hour}:00-03:00`);

const FreeHoursQuery = Type.Object({
  dateConnect: Type.Integer({ minimum: 0, maximum: 8.64e15 }),
  userConnect: Id,
});
const InvitedPersonParams = Type.Object({ userId: Id });
const MeetingRequestBody = Type.Object({
  title: Type.String({ minLength: 3 }),
  description: Type.String({ minLength: 3 }),
  location: Nullable(Type.String()),
  keywords: Type.Array(Keyword),
  startDate: Type.String({ pattern: '^\\d{4}-\\d\\d-\\d\\dT\\d\\d:\\d\\d:00-03:00$' }),
});

export const feature: Feature = {
  calls: (api, world) => {
    const { company, live } = world;
    const requests = world.get(MeetingRequests);

    api.get('/events/list/connect/date', { schema: { querystring: FreeHoursQuery } }, ({ query }) =>
      requests.listFreeHours(query.userConnect, new Date(query.dateConnect).toISOString().slice(0, 10)),
    );

    api.post(
      '/events/scheduleConnection/:userId',
      { schema: { params: InvitedPersonParams, body: MeetingRequestBody } },
      ({ user, params, body }) => {
        const invited = company.findPerson(params.userId);
        if (!invited?.active || invited === user) throw new HttpError(400, 'Participante inválido');
        const start = requests.getStartTimeIfFree(invited.id, body.startDate);
        const agenda = world.get(AgendaStore);
        const { id } = agenda.addEvent({
          kind: 'meetingConnect',
          title: body.title,
          description: agenda.toRichText(body.description),
          location: body.location ?? '',
          dayEvent: false,
          start,
          end: start + HALF_HOUR_MS,
          creatorId: user.id,
          audience: [],
          keywords: company.findKeywordsById(body.keywords),
          sendPush: true,
          participants: new Map([
            [user.id, 'ACCEPTED'],
            [invited.id, 'PENDING'],
          ]),
        });
        const label = `pediu uma reunião com você: <b>${agenda.toRichText(body.title)}</b>`;
        live.sendNotification(invited, 'event', { from: user, resourceId: id, label });
        return {};
      },
    );
  },
};
