import Type from 'typebox';
import type { EventTO, ParticipationStatus } from '../../../src/pages/agenda/records.ts';
import type { TargetAudienceTO } from '../../../src/records/records.ts';
import { dayStart } from '../../clock.ts';
import { type Feature, HttpError } from '../../feature.ts';
import { ReadLog } from '../../read-log.ts';
import { Audience, ById, Id, Keyword, Moment } from '../../schemas.ts';
import type { Person } from '../../seed/people.ts';
import { Agenda, type Item } from './agenda.ts';

const Today = Type.Object({ today: Type.Boolean() });
const Typed = (maxLength: number) => Type.String({ minLength: 1, maxLength });
const Period = {
  title: Typed(30),
  location: Type.String({ maxLength: 50 }),
  startDate: Moment,
  endDate: Moment,
};
const GroupEvent = Type.Object({ ...Period, description: Typed(500), dayEvent: Type.Boolean() });
const CompanyEvent = Type.Object({
  ...Period,
  id: Type.Union([Id, Type.Literal('')]),
  description: Type.String({ minLength: 1 }),
  sendPush: Type.Boolean(),
  publicEvent: Type.Boolean(),
  dayEvent: Type.Boolean(),
  keywords: Type.Array(Keyword),
  wrapperList: Audience,
});
const Badges = Type.Array(Type.Object({ id: Type.Union([Id, Type.String({ pattern: '^\\d+$' })]) }));

function period({ startDate, endDate }: { startDate: string; endDate: string }, dayEvent = false) {
  const [start, end] = [Date.parse(startDate), Date.parse(endDate)];
  if (!(end >= start)) throw new HttpError(400, 'O término não pode ser antes do início');
  return dayEvent ? { start: dayStart(0, start), end: dayStart(0, end) } : { start, end };
}

/** Returns the participants of a meeting between two people. In all other cases the app asks nobody for a response. */
function participants(creatorId: number, audience: readonly TargetAudienceTO[], former?: Item) {
  const named = audience.every(({ type }) => type === 'USER') ? audience.map(({ id }) => id) : [];
  const two = new Set(named.length === 1 ? [creatorId, ...named] : named);
  const answers = new Map<number, ParticipationStatus>();
  if (two.size !== 2) return answers;
  for (const id of two)
    answers.set(id, former?.participants.get(id) ?? (id === creatorId ? 'ACCEPTED' : 'PENDING'));
  return answers;
}

export const feature: Feature = {
  calls: (api, world) => {
    const { company, live, outbox } = world;
    const agenda = world.get(Agenda);
    const show = (items: readonly Item[], user: Person): EventTO[] =>
      items.map((item) => agenda.eventTO(item, user));
    const ok = 'OK';

    api.get('/events/listAll', { schema: { querystring: Today } }, ({ user, query }) =>
      show(agenda.list(user, query.today), user),
    );
    api.get(
      '/events/list/group/:id',
      { schema: { params: ById, querystring: Today } },
      ({ user, params, query }) => {
        company.requireMember(user, params.id);
        return show(agenda.list(user, query.today, params.id), user);
      },
    );
    api.get('/events/favorite/list', ({ user }) => show(agenda.listFavorites(user), user));

    for (const address of [
      '/events/:id',
      '/meeting/invitee/appointment/:id',
      '/meeting/event/:id',
      '/meeting/speaker/:id',
      '/meeting/conference/favorite/:id',
    ])
      api.get(address, { schema: { params: ById } }, ({ user, params }) => {
        const item = agenda.find(params.id, user);
        const answer = agenda.eventTO(item, user);
        const readings = world.get(ReadLog);
        if (!answer.read) readings.add('event', item.id, user.id);
        return answer;
      });

    api.get('/events/:id/participants', { schema: { params: ById } }, ({ user, params }) =>
      agenda.participantTOs(agenda.find(params.id, user)),
    );

    api.put('/events/favorite/mark/:id', { schema: { params: ById } }, ({ user, params }) => {
      agenda.favoritesOf(user).add(agenda.find(params.id, user).id);
      return ok;
    });
    api.put('/events/favorite/unmark/:id', { schema: { params: ById } }, ({ user, params }) => {
      agenda.favoritesOf(user).delete(params.id);
      return ok;
    });

    /** Notifies the people an event is addressed to. Events for the whole company send no notifications. */
    const tell = (item: Item, from: Person, label: string) => {
      const invited = company.people.filter(
        (person) =>
          person.active &&
          person !== from &&
          (item.participants.has(person.id) || company.isInAudience(person, item.audience)),
      );
      for (const person of invited) live.notify(person, 'event', { from, resourceId: item.id, label });
    };

    api.post('/events/', { schema: { body: CompanyEvent } }, ({ user, body }) => {
      company.requireManager(user, 'MANAGER_EVENTS');
      const audience = body.publicEvent ? [] : body.wrapperList;
      if (!body.publicEvent && !audience.length) throw new HttpError(400, 'Escolha ao menos um público alvo');
      const former = body.id === '' ? undefined : agenda.find(body.id, user);
      if (former?.kind && former.kind !== 'event') throw new HttpError(403, 'Sem permissão');
      // If the user has not edited the description, the app sends its HTML back. Otherwise the description is plain
      // text.
      const isTyped =
        !former || (body.description !== former.description && !/^<\w.*>$/s.test(body.description));
      if (isTyped && body.description.length > 500) throw new HttpError(400, 'Máximo de 500 caracteres');
      const creatorId = former?.creatorId ?? user.id;
      const { title, location, dayEvent, sendPush } = body;
      const asked = {
        title,
        description: isTyped ? agenda.richText(body.description) : body.description,
        location,
        dayEvent,
        sendPush,
        ...period(body, dayEvent),
        audience,
        keywords: company.findKeywords(body.keywords),
        participants: participants(creatorId, audience, former),
      };
      const item = former ? Object.assign(former, asked) : agenda.add({ ...asked, creatorId });
      if (sendPush) tell(item, user, `convidou você para <b>${agenda.richText(title)}</b>`);
      return ok;
    });

    api.post(
      '/events/workGroup/:id',
      { schema: { params: ById, body: GroupEvent } },
      ({ user, params, body }) => {
        const group = company.findGroup(params.id);
        if (!group) throw new HttpError(404, 'O grupo não existe mais');
        if (!company.isManager(user, 'MANAGER_EVENTS')) company.requireMember(user, group.id);
        agenda.add({
          title: body.title,
          description: agenda.richText(body.description),
          location: body.location,
          dayEvent: body.dayEvent,
          ...period(body, body.dayEvent),
          groupId: params.id,
          creatorId: user.id,
          audience: [],
          keywords: [],
          sendPush: false,
          participants: new Map(),
        });
        return ok;
      },
    );

    api.delete('/events/:id', { schema: { params: ById } }, ({ user, params }) => {
      const item = agenda.findOwn(params.id, user);
      agenda.remove(item);
      tell(item, user, `cancelou <b>${agenda.richText(item.title)}</b>`);
      return ok;
    });

    const Answer = Type.Object({ id: Id, answer: Type.Enum(['confirm', 'reject']), userId: Id });
    api.put(
      '/events/:id/sheduleConnect/:answer/:userId',
      { schema: { params: Answer } },
      ({ user, params }) => {
        const item = agenda.find(params.id, user);
        if (!item.participants.has(user.id) || !item.participants.has(params.userId))
          throw new HttpError(403, 'Você não foi convidado para este evento');
        const accepted = params.answer === 'confirm';
        item.participants.set(user.id, accepted ? 'ACCEPTED' : 'DECLINED');
        const creator = company.findPerson(item.creatorId);
        const label = `${accepted ? 'aceitou' : 'recusou'} o convite para <b>${agenda.richText(item.title)}</b>`;
        if (creator && creator !== user)
          live.notify(creator, 'event', { from: user, resourceId: item.id, label });
        return ok;
      },
    );

    // Confirms a guest at the entrance. The badge could be forged, so only its id is used to look up the person.
    api.put(
      '/events/:id/participant/:userId',
      {
        schema: {
          params: Type.Object({ id: Id, userId: Id }),
          querystring: Type.Object({ status: Type.Literal('ACCEPTED') }),
        },
      },
      ({ user, params }) => {
        const item = agenda.findOwn(params.id, user);
        const person = company.findPerson(params.userId);
        if (!person?.active) throw new HttpError(404, 'Usuário desconhecido');
        if (item.participants.has(person.id)) item.participants.set(person.id, 'ACCEPTED');
        item.present.add(person.id);
        return ok;
      },
    );
    api.post(
      '/events/log/participants/:id/sendEmail',
      { schema: { params: ById, body: Badges } },
      ({ user, params, body }) => {
        const { title } = agenda.findOwn(params.id, user);
        const names = body.flatMap(({ id }) => company.findPerson(Number(id))?.fullName ?? []);
        outbox.send(user.email, `Presença em "${title}": ${names.join(', ')}`);
        return ok;
      },
    );
  },

  pods: [
    {
      group: 'Trabalho',
      place: 2,
      podType: 'events',
      podTypeForMobile: 'Events',
      title: 'Agenda',
      icon: 'fa-calendar',
    },
    {
      group: 'Trabalho',
      place: 3,
      podType: 'favoriteEvents',
      podTypeForMobile: 'MyFavoriteEvents',
      title: 'Eventos Favoritos',
      icon: 'fa-star',
    },
    {
      group: 'Trabalho',
      place: 4,
      podType: 'eventParticipant',
      podTypeForMobile: 'EventParticipant',
      title: 'Gestão de Eventos',
      icon: 'fa-qrcode',
      right: 'MANAGER_EVENTS',
    },
  ],

  search: {
    events: (user, world) => {
      const agenda = world.get(Agenda);
      return agenda.visibleTo(user).map(({ id, title, location }) => ({
        resourceType: 'agenda',
        id,
        preTitle: location || undefined,
        title: agenda.richText(title),
      }));
    },
  },

  taggedContents: {
    events: (user, world) => {
      const agenda = world.get(Agenda);
      return agenda.visibleTo(user).map(({ id, title, location, keywords }) => ({
        id,
        preTitle: location,
        title: agenda.richText(title),
        resourceType: 'entity.Event',
        keywords,
      }));
    },
  },

  notices: {
    event: {
      has: (id, person, world) => world.get(Agenda).has(id, person),
      example: (person, world, from) => {
        const agenda = world.get(Agenda);
        const item = agenda
          .list(person, true)
          .find(({ creatorId }) => creatorId !== person.id && (!from || creatorId === from.id));
        return (
          item && {
            from: world.company.findPerson(item.creatorId),
            resourceId: item.id,
            label: `convidou você para <b>${agenda.richText(item.title)}</b>`,
          }
        );
      },
    },
  },
};
