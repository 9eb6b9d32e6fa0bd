import Type from 'typebox';
import { type Feature, HttpError } from '../feature.ts';
import { Id, Keyword, Maybe } from '../schemas.ts';
import { createRandom } from '../seed/random.ts';
import type { World } from '../world.ts';
import { Agenda, type Item } from './events/agenda.ts';

const HOURS = ['08:30', '09:00', '10:30', '11:00', '14:00', '14:30', '16:00', '17:00'];

const HALF_HOUR = 30 * 60_000;

/** The half hours in which people are free, so that colleagues can ask them for a meeting. */
export class MeetingRequests {
  private readonly world: World;

  constructor(world: World) {
    this.world = world;
  }

  free(personId: number, day: string): { startHourString: string; endHourString: string }[] {
    const weekday = new Date(`${day}T12:00:00Z`).getUTCDay();
    if (weekday === 0 || weekday === 6) return [];
    const { number } = createRandom(personId * 13 + Number(day.replaceAll('-', '')));
    return HOURS.filter((hour) => number(3) > 0 && this.isFree(personId, moment(day, hour))).map((hour) => {
      const [hours, minutes] = hour.split(':').map(Number);
      const end = hours * 60 + minutes + 30;
      const text = [end / 60, end % 60].map((part) => String(Math.floor(part)).padStart(2, '0')).join(':');
      return { startHourString: hour, endHourString: text };
    });
  }

  /** Returns the requested time as a timestamp, or fails if it is no longer free. */
  take(personId: number, start: string): number {
    const [day, hour] = [start.slice(0, 10), start.slice(11, 16)];
    if (!this.free(personId, day).some(({ startHourString }) => startHourString === hour))
      throw new HttpError(409, 'Este horário acabou de ser ocupado. Escolha outro.');
    return moment(day, hour);
  }

  private isFree(personId: number, start: number): boolean {
    const isBusy = ({ participants, ...item }: Item) =>
      ['ACCEPTED', 'PENDING'].includes(participants.get(personId) ?? '') &&
      item.start < start + HALF_HOUR &&
      item.end > start;
    return start > Date.now() && !this.world.get(Agenda).all.some(isBusy);
  }
}

/** Converts a day and an hour in Brasília time to a timestamp. */
const moment = (day: string, hour: string) => Date.parse(`${day}T${hour}:00-03:00`);

const Asked = Type.Object({ dateConnect: Type.Integer({ minimum: 0, maximum: 8.64e15 }), userConnect: Id });
const Invited = Type.Object({ userId: Id });
const Request = Type.Object({
  title: Type.String({ minLength: 3 }),
  description: Type.String({ minLength: 3 }),
  location: Maybe(Type.String()),
  keywords: Type.Array(Keyword),
  startDate: Type.String({ pattern: '^\\d{4}-\\d\\d-\\d\\dT\\d\\d:\\d\\d:00-03:00$' }),
});

export const feature: Feature = {
  calls: (api, world) => {
    const { company, live } = world;
    const requests = world.get(MeetingRequests);

    api.get('/events/list/connect/date', { schema: { querystring: Asked } }, ({ query }) =>
      requests.free(query.userConnect, new Date(query.dateConnect).toISOString().slice(0, 10)),
    );

    api.post(
      '/events/scheduleConnection/:userId',
      { schema: { params: Invited, body: Request } },
      ({ user, params, body }) => {
        const invited = company.findPerson(params.userId);
        if (!invited?.active || invited === user) throw new HttpError(400, 'Participante inválido');
        const start = requests.take(invited.id, body.startDate);
        const agenda = world.get(Agenda);
        const { id } = agenda.add({
          kind: 'meetingConnect',
          title: body.title,
          description: agenda.richText(body.description),
          location: body.location ?? '',
          dayEvent: false,
          start,
          end: start + HALF_HOUR,
          creatorId: user.id,
          audience: [],
          keywords: company.findKeywords(body.keywords),
          sendPush: true,
          participants: new Map([
            [user.id, 'ACCEPTED'],
            [invited.id, 'PENDING'],
          ]),
        });
        const label = `pediu uma reunião com você: <b>${agenda.richText(body.title)}</b>`;
        live.notify(invited, 'event', { from: user, resourceId: id, label });
        return {};
      },
    );
  },
};
