import Type from 'typebox';
import type {
  LogisticFilterOptionTO,
  LogisticTO,
  LogisticUserConfirmationTO,
} from '../../../src/pages/conference/records.ts';
import { HOUR_MS } from '../../clock.ts';
import { type Feature, HttpError } from '../../feature.ts';
import { Id, IdParams } from '../../schemas.ts';
import { toLowerCaseWithoutAccents } from '../../seed/people.ts';
import { createRandomGenerator } from '../../seed/random.ts';
import { registerStaffOnlyEndpoints } from '../../staff-only.ts';
import type { World } from '../../world.ts';
import { formatShortDate, formatTimeOfDay } from '../meeting/conference.ts';

const currentLogistic: LogisticTO = { id: 7, title: 'Convenção Serra Clara' };

const airports = ['Caxias do Sul (CXJ)', 'Porto Alegre (POA)'];
const airlines = ['Asa Sul', 'Linhas Minuano', 'Voa Serra'];

interface Passenger {
  id: number;
  personId: number;
  isConfirmed: boolean;
  airport: string;
  airline: string;
  flightNumber: number;
  arrival: number;
}

/** The flights of the conference's guests, and the guests who have checked in at the hotel. */
export class ConferenceTravels {
  readonly passengers: Passenger[];
  readonly hotelGuestIds = new Set<number>();

  constructor({ company }: World) {
    const { number, pick } = createRandomGenerator(414);
    const now = Math.floor(Date.now() / HOUR_MS) * HOUR_MS;
    const flights = Array.from({ length: 12 }, (_, i) => ({
      airport: airports[i % 3 ? 0 : 1],
      airline: pick(airlines),
      flightNumber: 1_000 + number(8_999),
      // A plane lands every two hours, and three have already landed.
      arrival: now + (i - 3) * 2 * HOUR_MS + number(12) * (HOUR_MS / 12),
    }));
    this.passengers = company.people
      .filter(({ active, id }) => active && id <= 140)
      .map(({ id }, place) => {
        const flight = flights[place % flights.length];
        return { id: 300 + id, personId: id, isConfirmed: flight.arrival < now && number(4) > 0, ...flight };
      })
      .sort((one, other) => one.arrival - other.arrival);
  }
}

const PassengerListQuery = Type.Object({
  airport: Type.Optional(Type.String()),
  company: Type.Optional(Type.String()),
  dateSelected: Type.Optional(Type.String()),
  horaInicio: Type.Optional(Type.String()),
  horaFim: Type.Optional(Type.String()),
  searchUserName: Type.Optional(Type.String()),
  typeSearch: Type.Literal('DEPARTURE'),
  typeFlight: Type.Literal('GOING'),
  first: Type.Integer({ minimum: 0 }),
  max: Type.Integer({ minimum: 1 }),
});

export const feature: Feature = {
  calls: (api, world) => {
    const { company } = world;
    const { passengers, hotelGuestIds } = world.get(ConferenceTravels);
    const options = (descriptions: readonly string[]): LogisticFilterOptionTO[] =>
      [...new Set(descriptions)].map((description) => ({ description }));

    registerStaffOnlyEndpoints(api, world, (desk) => {
      desk.get('/logistic/current', () => currentLogistic);
      desk.get('/logistic/flight/arrival/going/list/:id', () => options(['Todos', ...airports]));
      desk.get('/logistic/flight/arrivalTime/going/list/:id', () =>
        options(['Todas', ...passengers.map(({ arrival }) => formatShortDate(arrival))]),
      );
      desk.get('/logistic/flight/company/going/list/:id', () => options(airlines));

      desk.get(
        '/logistic/user/confirmations/list/control/:id',
        { schema: { params: IdParams, querystring: PassengerListQuery } },
        ({ query }): LogisticUserConfirmationTO[] => {
          const words = toLowerCaseWithoutAccents(query.searchUserName ?? '').split(/\s+/);
          const isWanted = ({ personId, airport, airline, arrival }: Passenger) => {
            const name = toLowerCaseWithoutAccents(company.findPerson(personId)?.fullName ?? '');
            const hour = formatTimeOfDay(arrival);
            return (
              (!query.airport || airport === query.airport) &&
              (!query.company || airline === query.company) &&
              (!query.dateSelected || formatShortDate(arrival) === query.dateSelected) &&
              (!query.horaInicio || hour >= query.horaInicio) &&
              (!query.horaFim || hour <= query.horaFim) &&
              words.every((word) => name.includes(word))
            );
          };
          return passengers
            .filter(isWanted)
            .slice(query.first, query.first + query.max)
            .map(({ id, personId, isConfirmed, airline, flightNumber, arrival }) => ({
              id,
              confirmed: isConfirmed,
              logisticUser: { user: company.toUserTOs([personId])[0] },
              logisticUserFlight: {
                flightCompany: airline,
                flightNumber,
                arrivalTimeDateString: formatShortDate(arrival),
                arrivalTimeHourString: formatTimeOfDay(arrival),
              },
            }));
        },
      );

      desk.put('/logistic/user/confirmations/:id', { schema: { params: IdParams } }, ({ params }) => {
        const passenger = passengers.find(({ id }) => id === params.id);
        if (!passenger) throw new HttpError(404, 'Participante não encontrado');
        passenger.isConfirmed = !passenger.isConfirmed;
        return passenger.isConfirmed;
      });

      desk.put(
        '/logistic/:id/user/:userId/confirmations/hotel',
        {
          schema: {
            params: Type.Object({ id: Id, userId: Id }),
            querystring: Type.Object({ forceCheckIn: Type.Boolean() }),
          },
        },
        ({ params, query }) => {
          const passenger = passengers.find(({ personId }) => personId === params.userId);
          if (!passenger) throw new HttpError(400, 'Participante não encontrado');
          if (hotelGuestIds.has(params.userId))
            throw new HttpError(400, 'Participante já realizou Check-In no Hotel');
          if (!passenger.isConfirmed && !query.forceCheckIn)
            throw new HttpError(400, 'Participante ainda não realizou Check-In no Aeroporto');
          hotelGuestIds.add(params.userId);
          return true;
        },
      );
    });
  },

  pods: [
    {
      group: 'Convenção',
      position: 8,
      podType: 'logisticAirport',
      podTypeForMobile: 'ChangeFlight',
      title: 'Check-In Aeroporto',
      icon: 'fa-plane',
      permission: 'MANAGER_EVENTS',
    },
    {
      group: 'Convenção',
      position: 9,
      podType: 'logisticHotel',
      podTypeForMobile: 'LogisticHost',
      title: 'Check-In Hotel',
      icon: 'fa-bed',
      permission: 'MANAGER_EVENTS',
    },
  ],
};
