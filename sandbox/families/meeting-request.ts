import Type from 'typebox';
import { type Family, Refusal } from '../family.ts';
import { Id, Maybe } from '../schemas.ts';
import { random } from '../seed/random.ts';
import type { World } from '../world.ts';
import { Agenda } from './events/agenda.ts';

const HOURS = ['08:30', '09:00', '10:30', '11:00', '14:00', '14:30', '16:00', '17:00'];

/** Meetings that people have asked each other for, by who is invited and when it begins. */
export class MeetingRequests {
  private readonly taken = new Set<string>();

  constructor(_world: World) {
    // Begins with none.
  }

  free(personId: number, day: string): { startHourString: string; endHourString: string }[] {
    const weekday = new Date(`${day}T12:00:00Z`).getUTCDay();
    if (weekday === 0 || weekday === 6) return [];
    const { number } = random(personId * 13 + Number(day.replaceAll('-', '')));
    return HOURS.filter((hour) => number(3) > 0 && !this.taken.has(`${personId} ${day}T${hour}`)).map(
      (hour) => {
        const [hours, minutes] = hour.split(':').map(Number);
        const end = hours * 60 + minutes + 30;
        const text = [end / 60, end % 60].map((part) => String(Math.floor(part)).padStart(2, '0')).join(':');
        return { startHourString: hour, endHourString: text };
      },
    );
  }

  take(personId: number, start: string): void {
    const [day, hour] = [start.slice(0, 10), start.slice(11, 16)];
    if (!this.free(personId, day).some(({ startHourString }) => startHourString === hour))
      throw new Refusal(409, 'Este horário acabou de ser ocupado. Escolha outro.');
    this.taken.add(`${personId} ${day}T${hour}`);
  }
}

const Asked = Type.Object({ dateConnect: Type.Integer(), userConnect: Id });
const Invited = Type.Object({ userId: Id });
const Request = Type.Object({
  title: Type.String({ minLength: 3 }),
  description: Type.String({ minLength: 3 }),
  location: Maybe(Type.String()),
  startDate: Type.String({ pattern: '^\\d{4}-\\d\\d-\\d\\dT\\d\\d:\\d\\d:00-03:00$' }),
  endDate: Type.String(),
});

export const family: Family = {
  calls: (api, world) => {
    const { company, live } = world;
    const requests = world.of(MeetingRequests);

    api.get('/events/list/connect/date', { schema: { querystring: Asked } }, ({ query }) =>
      requests.free(query.userConnect, new Date(query.dateConnect).toISOString().slice(0, 10)),
    );

    api.post(
      '/events/scheduleConnection/:userId',
      { schema: { params: Invited, body: Request } },
      ({ user, params, body }) => {
        const invited = company.person(params.userId);
        if (!invited?.active || invited === user) throw new Refusal(400, 'Participante inválido');
        requests.take(invited.id, body.startDate);
        const agenda = world.of(Agenda);
        const { id } = agenda.add({
          kind: 'meetingConnect',
          title: body.title,
          description: agenda.richText(body.description),
          location: body.location ?? '',
          dayEvent: false,
          start: Date.parse(body.startDate),
          end: Date.parse(body.endDate),
          creatorId: user.id,
          audience: [],
          keywords: [],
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
