import Type from 'typebox';
import type { EventTO, ParticipationStatus } from '../../../src/pages/agenda/records.ts';
import type { TargetAudienceTO } from '../../../src/records/records.ts';
import { getDayStart } from '../../clock.ts';
import { type Feature, HttpError } from '../../feature.ts';
import { ReadLog } from '../../read-log.ts';
import { Audience, Id, IdParams, Keyword, Timestamp } from '../../schemas.ts';
import type { Person } from '../../seed/people.ts';
import { type AgendaItem, AgendaStore } from './agenda.ts';

const TodayQuery = Type.Object({ today: Type.Boolean() });
const RequiredTextUpTo = (maxLength: number) => Type.String({ minLength: 1, maxLength });
const Period = {
  title: RequiredTextUpTo(30),
  location: Type.String({ maxLength: 50 }),
  startDate: Timestamp,
  endDate: Timestamp,
};
const GroupEventBody = Type.Object({
  ...Period,
  description: RequiredTextUpTo(500),
  dayEvent: Type.Boolean(),
});
const CompanyEventBody = Type.Object({
  ...Period,
  id: Type.Union([Id, Type.Literal('')]),
  description: Type.String({ minLength: 1 }),
  sendPush: Type.Boolean(),
  publicEvent: Type.Boolean(),
  dayEvent: Type.Boolean(),
  keywords: Type.Array(Keyword),
  wrapperList: Audience,
});
const BadgesBody = Type.Array(Type.Object({ id: Type.Union([Id, Type.String({ pattern: '^\\d+$' })]) }));

function readEventPeriod({ startDate, endDate }: { startDate: string; endDate: string }, isAllDay = false) {
  const [start, end] = [Date.parse(startDate), Date.parse(endDate)];
  if (!(end >= start)) throw new HttpError(400, 'O término não pode ser antes do início');
  return isAllDay ? { start: getDayStart(0, start), end: getDayStart(0, end) } : { start, end };
}

/**
 * Returns both people's answers to the invitation if the event is a meeting between two people. Other events need no
 * answers, so their map is empty.
 */
function getMeetingParticipants(
  creatorId: number,
  audience: readonly TargetAudienceTO[],
  formerItem?: AgendaItem,
) {
  const named = audience.every(({ type }) => type === 'USER') ? audience.map(({ id }) => id) : [];
  const two = new Set(named.length === 1 ? [creatorId, ...named] : named);
  const answers = new Map<number, ParticipationStatus>();
  if (two.size !== 2) return answers;
  for (const id of two)
    answers.set(id, formerItem?.participants.get(id) ?? (id === creatorId ? 'ACCEPTED' : 'PENDING'));
  return answers;
}

export const feature: Feature = {
  calls: (api, world) => {
    const { company, live, notices, sentMessages } = world;
    const agenda = world.get(AgendaStore);
    const toEventTOs = (items: readonly AgendaItem[], user: Person): EventTO[] =>
      items.map((item) => agenda.toEventTO(item, user));
    const ok = 'OK';

    api.get('/events/listAll', { schema: { querystring: TodayQuery } }, ({ user, query }) =>
      toEventTOs(agenda.listTodaysOrLaterEvents(user, query.today), user),
    );
    api.get(
      '/events/list/group/:id',
      { schema: { params: IdParams, querystring: TodayQuery } },
      ({ user, params, query }) => {
        company.requireGroupMember(user, params.id);
        return toEventTOs(agenda.listTodaysOrLaterEvents(user, query.today, params.id), user);
      },
    );
    api.get('/events/favorite/list', ({ user }) => toEventTOs(agenda.listFavoriteEvents(user), user));

    for (const address of [
      '/events/:id',
      '/meeting/invitee/appointment/:id',
      '/meeting/event/:id',
      '/meeting/speaker/:id',
      '/meeting/conference/favorite/:id',
    ])
      api.get(address, { schema: { params: IdParams } }, ({ user, params }) => {
        const item = agenda.getContentVisibleTo(params.id, user);
        const answer = agenda.toEventTO(item, user);
        const readings = world.get(ReadLog);
        if (!answer.read) readings.addReaderOfContent('event', item.id, user.id);
        // The app marks notifications about an event as read only if the event is unread.
        const unreadNoticeCount = notices.countUnreadNotices(user, 'events', (id) => id === item.id);
        return { ...answer, read: answer.read && !unreadNoticeCount };
      });

    api.get('/events/:id/participants', { schema: { params: IdParams } }, ({ user, params }) =>
      agenda.toParticipantTOs(agenda.getContentVisibleTo(params.id, user)),
    );

    api.put('/events/favorite/mark/:id', { schema: { params: IdParams } }, ({ user, params }) => {
      agenda.getFavoriteEventIds(user).add(agenda.getContentVisibleTo(params.id, user).id);
      return ok;
    });
    api.put('/events/favorite/unmark/:id', { schema: { params: IdParams } }, ({ user, params }) => {
      agenda.getFavoriteEventIds(user).delete(params.id);
      return ok;
    });

    /** Lists the people to notify about the event. For an event open to the whole company, the list is empty. */
    const listInvitedPeople = ({ participants, audience }: AgendaItem) =>
      company.people.filter(
        (person) => person.active && (participants.has(person.id) || company.isInAudience(person, audience)),
      );
    const notifyInvitedPeople = (item: AgendaItem, from: Person, getAction: (person: Person) => string) => {
      for (const person of listInvitedPeople(item)) {
        if (person === from) continue;
        // Only the latest notification about the event counts as unread.
        notices.markAsRead(person, 'EVENTS', item.id);
        const label = `${getAction(person)} <b>${agenda.toRichText(item.title)}</b>`;
        live.sendNotification(person, 'event', { from, resourceId: item.id, label });
      }
    };

    api.post('/events/', { schema: { body: CompanyEventBody } }, ({ user, body }) => {
      company.requirePermission(user, 'MANAGER_EVENTS');
      const audience = body.publicEvent ? [] : body.wrapperList;
      if (!body.publicEvent && !audience.length) throw new HttpError(400, 'Escolha ao menos um público alvo');
      const former = body.id === '' ? undefined : agenda.getContentVisibleTo(body.id, user);
      if (former?.kind && former.kind !== 'event') throw new HttpError(403, 'Sem permissão');
      // The app sends new and changed descriptions as plain text, which has to be converted to HTML. Unchanged
      // descriptions and those with lists or pictures are already HTML.
      const isTyped =
        !former || (body.description !== former.description && !/^<\w.*>$/s.test(body.description));
      if (isTyped && body.description.length > 500) throw new HttpError(400, 'Máximo de 500 caracteres');
      const creatorId = former?.creatorId ?? user.id;
      const { title, location, dayEvent, sendPush } = body;
      const asked = {
        title,
        description: isTyped ? agenda.toRichText(body.description) : body.description,
        location,
        dayEvent,
        sendPush,
        ...readEventPeriod(body, dayEvent),
        audience,
        keywords: company.findKeywordsById(body.keywords),
        participants: getMeetingParticipants(creatorId, audience, former),
      };
      const informed = former?.sendPush ? listInvitedPeople(former) : [];
      const item = former ? Object.assign(former, asked) : agenda.addEvent({ ...asked, creatorId });
      if (sendPush)
        notifyInvitedPeople(item, user, (person) =>
          informed.includes(person) ? 'alterou' : 'convidou você para',
        );
      return ok;
    });

    api.post(
      '/events/workGroup/:id',
      { schema: { params: IdParams, body: GroupEventBody } },
      ({ user, params, body }) => {
        const group = company.findGroup(params.id);
        if (!group) throw new HttpError(404, 'O grupo não existe mais');
        if (!company.hasPermission(user, 'MANAGER_EVENTS')) company.requireGroupMember(user, group.id);
        agenda.addEvent({
          title: body.title,
          description: agenda.toRichText(body.description),
          location: body.location,
          dayEvent: body.dayEvent,
          ...readEventPeriod(body, body.dayEvent),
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

    api.delete('/events/:id', { schema: { params: IdParams } }, ({ user, params }) => {
      const item = agenda.getEventIfUserCanManageIt(params.id, user);
      agenda.removeContent(item);
      agenda.cancelledEvents.push(item);
      if (item.sendPush) notifyInvitedPeople(item, user, () => 'cancelou');
      return ok;
    });

    const Answer = Type.Object({ id: Id, answer: Type.Enum(['confirm', 'reject']), userId: Id });
    api.put(
      '/events/:id/sheduleConnect/:answer/:userId',
      { schema: { params: Answer } },
      ({ user, params }) => {
        const item = agenda.getContentVisibleTo(params.id, user);
        if (!item.participants.has(user.id) || !item.participants.has(params.userId))
          throw new HttpError(403, 'Você não foi convidado para este evento');
        const accepted = params.answer === 'confirm';
        item.participants.set(user.id, accepted ? 'ACCEPTED' : 'DECLINED');
        const creator = company.findPerson(item.creatorId);
        const label = `${accepted ? 'aceitou' : 'recusou'} o convite para <b>${agenda.toRichText(item.title)}</b>`;
        if (creator && creator !== user)
          live.sendNotification(creator, 'event', { from: user, resourceId: item.id, label });
        return ok;
      },
    );

    // Marks a guest as present. The scanned badge could be forged, so the server only uses the id on it.
    api.put(
      '/events/:id/participant/:userId',
      {
        schema: {
          params: Type.Object({ id: Id, userId: Id }),
          querystring: Type.Object({ status: Type.Literal('ACCEPTED') }),
        },
      },
      ({ user, params }) => {
        const item = agenda.getEventIfUserCanManageIt(params.id, user);
        const person = company.findPerson(params.userId);
        if (!person?.active) throw new HttpError(404, 'Usuário desconhecido');
        if (item.participants.has(person.id)) item.participants.set(person.id, 'ACCEPTED');
        item.present.add(person.id);
        return ok;
      },
    );
    api.post(
      '/events/log/participants/:id/sendEmail',
      { schema: { params: IdParams, body: BadgesBody } },
      ({ user, params, body }) => {
        const { title } = agenda.getEventIfUserCanManageIt(params.id, user);
        const names = body.flatMap(({ id }) => company.findPerson(Number(id))?.fullName ?? []);
        sentMessages.printSmsOrEmail(user.email, `Presença em "${title}": ${names.join(', ')}`);
        return ok;
      },
    );
  },

  pods: [
    {
      group: 'Trabalho',
      position: 2,
      podType: 'events',
      podTypeForMobile: 'Events',
      title: 'Agenda',
      icon: 'fa-calendar',
      // Leaves out cancelled events, because the page doesn't list them.
      countUnread: (person, world) =>
        world.notices.countUnreadNotices(person, 'events', (id) =>
          world.get(AgendaStore).hasContentVisibleTo(id, person),
        ),
    },
    {
      group: 'Trabalho',
      position: 3,
      podType: 'favoriteEvents',
      podTypeForMobile: 'MyFavoriteEvents',
      title: 'Eventos Favoritos',
      icon: 'fa-star',
    },
    {
      group: 'Trabalho',
      position: 4,
      podType: 'eventParticipant',
      podTypeForMobile: 'EventParticipant',
      title: 'Gestão de Eventos',
      icon: 'fa-qrcode',
      permission: 'MANAGER_EVENTS',
    },
  ],

  search: {
    events: (user, world) => {
      const agenda = world.get(AgendaStore);
      return agenda.listEventsVisibleTo(user).map(({ id, title, location }) => ({
        resourceType: 'agenda',
        id,
        preTitle: location || undefined,
        title: agenda.toRichText(title),
      }));
    },
  },

  taggedContents: {
    events: (user, world) => {
      const agenda = world.get(AgendaStore);
      return agenda.listEventsVisibleTo(user).map(({ id, title, location, keywords }) => ({
        id,
        preTitle: location,
        title: agenda.toRichText(title),
        resourceType: 'entity.Event',
        keywords,
      }));
    },
  },

  notices: {
    event: {
      hasRecord: (id, person, world) => {
        const agenda = world.get(AgendaStore);
        return [...agenda.all, ...agenda.cancelledEvents].some(
          (item) => item.id === id && agenda.isVisibleTo(item, person),
        );
      },
      findExample: (person, world, from) => {
        const agenda = world.get(AgendaStore);
        const item = agenda
          .listTodaysOrLaterEvents(person, true)
          .find(({ creatorId }) => creatorId !== person.id && (!from || creatorId === from.id));
        return (
          item && {
            from: world.company.findPerson(item.creatorId),
            resourceId: item.id,
            label: `convidou você para <b>${agenda.toRichText(item.title)}</b>`,
          }
        );
      },
    },
  },
};
