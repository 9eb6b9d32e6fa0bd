/*
 * Turns a fixed list of event sketches into agenda items whose dates move with the current day. A
 * sketch holds what differs between events; createExampleEvents fills in defaults, converts day
 * offsets and hours to timestamps, and looks up group and keyword names in the company it
 * receives. The dates are worked out at the call, not when the module loads. Each call builds new
 * items with their own participant maps and attendance sets, so two results share none of those.
 */
import type { ParticipationStatus, ShortMeetingResourceType } from '../../../src/pages/agenda/records.ts';
import { getDayStart, HOUR_MS } from '../../clock.ts';
import type { Company } from '../../company.ts';
import type { AgendaItem } from './agenda.ts';

/**
 * A field that is left out either gets a default in createExampleEvents (an empty location, no
 * additional days, creator 2, an empty participant map) or stays undefined in the finished item
 * (kind, speakers, guests, sponsors, banner). Nothing here checks that a kind comes with fitting
 * speakers or sponsors, so each sketch has to be consistent by itself.
 */
interface ItemSketch {
  kind?: ShortMeetingResourceType;
  title: string;
  /**
   * Holds HTML, which becomes the item's description unchanged.
   */
  text: string;
  location?: string;
  /**
   * Counts from the day on which the events are created and may be negative: -1 with 4 additional
   * days starts yesterday and ends three days from now. Without hours, the end is the start of the
   * last day, so a one-day event has equal start and end, and dayEvent is what marks it as lasting
   * the whole day.
   */
  daysFromToday: number;
  /**
   * The hours at which the event begins and ends. By default, it lasts the whole day. Hours above 24 are on the next
   * day.
   */
  hours?: [number, number];
  /** The number of days that the event lasts after its first day. */
  additionalDays?: number;
  /**
   * Falls back to person 2. The creator is not added to the participants automatically, so a
   * sketch that needs the creator's answer lists it there as well, as the one by person 14 does.
   */
  creatorId?: number;
  /**
   * Names the group instead of giving its id. If the lookup returns nothing, groupId is undefined,
   * exactly as for an event without a group, so the name has to match one in the company's data.
   */
  group?: string;
  keywords?: string[];
  /** The participants' answers to the invitation, by the person's id. */
  participants?: Record<number, ParticipationStatus>;
  /**
   * These ids go into speakerIds without a lookup, so they have to fit the people in the company's
   * data.
   */
  speakers?: number[];
  /**
   * Plain names without a person's id; each one is wrapped in an object with a name.
   */
  guests?: string[];
  sponsors?: number[];
  banner?: string;
}

/**
 * The position decides the id, starting at 1, so inserting or reordering sketches renumbers the
 * ones after them; add new ones at the end to keep ids stable. For hours, the third sketch shows
 * the arithmetic: [22, 26] on day 0 gives today's start plus 22 hours and today's start plus 26
 * hours, which is 2:00 tomorrow.
 */
const sketches: ItemSketch[] = [
  {
    title: 'Café com a diretoria',
    text: '<p>Perguntas abertas, respostas diretas. Quem está em outra unidade participa por vídeo: o link chega meia hora antes.</p><p>Mande a sua pergunta antes, se preferir, para <b>comunicacao@serraclara.example</b>.</p>',
    location: 'Refeitório da matriz',
    daysFromToday: 0,
    hours: [9, 10.5],
    keywords: ['cultura'],
  },
  {
    title: 'Semana da Segurança',
    text: '<p>Simulados, palestras e a exposição de equipamentos em todas as unidades.</p>',
    daysFromToday: -1,
    additionalDays: 4,
    creatorId: 3,
    keywords: ['segurança', 'cipa'],
    banner: '/media/sponsors.svg',
  },
  {
    title: 'Inventário noturno do armazém',
    text: '<p>A expedição para às 22h e volta às 2h. Quem vai contar recebe o jantar no local.</p>',
    location: 'Armazém 2, doca 5',
    daysFromToday: 0,
    hours: [22, 26],
  },
  {
    kind: 'conference',
    title: 'Abertura da convenção: de onde viemos',
    text: '<p>Cinquenta e oito anos em quarenta minutos, contados por quem estava lá.</p>',
    location: 'Auditório principal',
    daysFromToday: 0,
    hours: [14, 15],
    speakers: [3, 12],
    guests: ['Marta Guimarães', 'Lúcio Andrade'],
    sponsors: [4, 7],
  },
  {
    kind: 'meetingConnect',
    title: 'Como vocês medem a qualidade dos dados?',
    text: '<p>Vi que você marcou <i>dados</i> no perfil. Trinta minutos bastam!</p>',
    location: 'Sala 204',
    daysFromToday: 0,
    hours: [16, 16.5],
    creatorId: 14,
    participants: { 14: 'ACCEPTED', 1: 'PENDING' },
  },
  {
    kind: 'sponsorTalk',
    title: 'Embalagens que voltam para a terra',
    text: '<p>Conversa com a equipe que desenvolveu o filme compostável.</p>',
    location: 'Estande 12',
    daysFromToday: 0,
    hours: [17, 17.5],
    sponsors: [5],
  },
  {
    kind: 'meetingConferenceFavorite',
    title: 'Oficina: atendimento que encanta',
    text: '<p>Traga um caso que deu errado.</p>',
    location: 'Sala Araucária',
    daysFromToday: 1,
    hours: [10.5, 12],
    speakers: [9],
  },
  {
    kind: 'appointment',
    title: 'Reunião com a Vento Claro',
    text: '<p>Contrato de energia para 2027.</p>',
    location: 'Mesa 7',
    daysFromToday: 1,
    hours: [14, 14.5],
    sponsors: [6],
  },
  {
    kind: 'speaker',
    title: 'Segurança alimentar na prática',
    text: '<p>Leve a apresentação em um pendrive e chegue dez minutos antes.</p>',
    location: 'Sala Ipê',
    daysFromToday: 1,
    hours: [15, 16.5],
    speakers: [1],
  },
  {
    kind: 'meetingEvent',
    title: 'Jantar de encerramento',
    text: '<p>Traje esporte. Vans saem do hotel às 19h30.</p>',
    location: 'Cantina da Serra',
    daysFromToday: 2,
    hours: [20, 25],
  },
  {
    kind: 'freeAppointment',
    title: 'Visita ao moinho',
    text: '<p>Sapato fechado é obrigatório.</p>',
    location: 'Moinho Bela Vista',
    daysFromToday: 3,
    hours: [8, 11],
  },
  {
    title: 'Vacinação contra a gripe',
    text: '<p>Para titulares e dependentes. Traga a carteira de vacinação.</p>',
    location: 'Ambulatório',
    daysFromToday: 4,
    additionalDays: 1,
    keywords: ['saúde'],
  },
  {
    title: 'Treinamento do novo ERP para quem aprova compras, pagamentos e contratos de fornecedores',
    text: '<p>Turma única, com certificado.</p>',
    location: 'Laboratório de informática, 3º andar, entrada pela recepção de fornecedores',
    daysFromToday: 6,
    hours: [13.5, 17],
    keywords: ['erp', 'aprendizado'],
  },
  {
    title: 'Corrida da Serra',
    text: '<p>Percursos de 5 km e 10 km. A retirada dos kits é na véspera, das 9h às 18h.</p>',
    location: 'Parque da Cidade',
    daysFromToday: 9,
    hours: [7, 11],
    keywords: ['saúde', 'bem-estar'],
  },
  {
    title: 'Reunião de acompanhamento',
    text: '<p>Cronograma, riscos e decisões da semana.</p>',
    location: 'Sala de projetos',
    daysFromToday: 0,
    hours: [11, 12],
    group: 'Projeto Novo ERP',
  },
  {
    title: 'Virada do sistema',
    text: '<p>Todos de plantão. A lista de verificação está nos arquivos do grupo.</p>',
    daysFromToday: 8,
    hours: [23, 30],
    group: 'Projeto Novo ERP',
  },
  {
    title: 'O que aprendi com um servidor fora do ar',
    text: '<p>Conversa curta, café longo.</p>',
    location: 'Copa do 2º andar',
    daysFromToday: 2,
    hours: [15, 15.5],
    group: 'Café com Tecnologia',
  },
];

/** Creates events around the current date. */
export const createExampleEvents = (company: Company): AgendaItem[] =>
  sketches.map(
    (
      {
        kind,
        title,
        text,
        location = '',
        daysFromToday,
        hours,
        additionalDays = 0,
        creatorId = 2,
        ...sketch
      },
      i,
    ) => ({
      id: i + 1,
      kind,
      title,
      description: text,
      location,
      dayEvent: !hours,
      start: getDayStart(daysFromToday) + (hours?.[0] ?? 0) * HOUR_MS,
      end: getDayStart(daysFromToday + additionalDays) + (hours?.[1] ?? 0) * HOUR_MS,
      creatorId,
      groupId: company.findGroupByName(sketch.group)?.id,
      audience: [],
      keywords: company.findKeywordsByName(sketch.keywords),
      sendPush: true,
      participants: new Map(
        Object.entries(sketch.participants ?? {}).map(([id, status]) => [Number(id), status] as const),
      ),
      present: new Set(),
      speakerIds: sketch.speakers,
      guests: sketch.guests?.map((name) => ({ name })),
      sponsors: sketch.sponsors,
      banner: sketch.banner,
    }),
  );
