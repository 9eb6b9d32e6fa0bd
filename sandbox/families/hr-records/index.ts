import Type from 'typebox';
import type { ChangeRequestTO } from '../../../src/shared/change-request/records.ts';
import { type Family, Refusal } from '../../family.ts';
import { type Request, Requests } from '../../requests.ts';
import { ById, Id, Moment, StoredFile } from '../../schemas.ts';
import type { Person } from '../../seed/people.ts';
import { profileOf } from '../directory/profiles.ts';

/** The records that HR changes on request: where a profile has each, and what it holds. */
const records = {
  rg: {
    place: 'erpRg',
    fields: { numero: Type.String(), dataEmissao: Moment, orgaoEmissor: Type.String(), uf: Type.String() },
  },
  tituloEleitor: {
    place: 'erpTituloEleitor',
    fields: {
      numero: Type.String(),
      zona: Type.String(),
      secaoEleitoral: Type.String(),
      dataEmissao: Moment,
      uf: Type.String(),
    },
  },
} as const;
type Kind = keyof typeof records;

interface ChangeOfRecord extends Request {
  kind: Kind;
  values: object;
}

/** The changes of their records that people have asked HR for. */
export class RecordChanges extends Requests<ChangeOfRecord> {
  decides(person: Person): boolean {
    return this.world.company.isManager(person, 'MANAGER_ERP_USER_PROFILE_REQUESTS');
  }

  waiting(user: Person, kind: Kind): ChangeOfRecord | undefined {
    return this.of(user).find((change) => change.kind === kind && change.status === 'REQUESTED');
  }

  ask(user: Person, kind: Kind, values: object): void {
    if (this.waiting(user, kind)) throw new Refusal(409, 'Já existe uma solicitação em andamento');
    this.add(user, { kind, values });
  }

  override decide(id: number, person: Person, status: string, message?: string): ChangeOfRecord {
    const change = super.decide(id, person, status, message);
    const user = this.world.company.person(change.userId);
    if (user && status === 'APPROVED')
      Object.assign(profileOf(user), { [records[change.kind].place]: change.values });
    return change;
  }

  /** The record as HR has it by now. */
  record(user: Person, kind: Kind): ChangeRequestTO | null {
    const known = profileOf(user)[records[kind].place];
    return known ? { ...known, id: user.id } : null;
  }

  requestTO({
    id,
    values,
    status,
    createdOn,
    message,
    decidedById,
    decidedOn,
  }: ChangeOfRecord): ChangeRequestTO {
    const [lastUpdatedBy] = this.world.company.userTOs(decidedById ? [decidedById] : []);
    return { ...values, id, status, createdOn, message, lastUpdatedBy, lastUpdatedOn: decidedOn };
  }
}

export const family: Family = {
  calls: (api, world) => {
    const changes = world.of(RecordChanges);

    api.get('/system/states/abbreviation', () =>
      'AC AL AM AP BA CE DF ES GO MA MG MS MT PA PB PE PI PR RJ RN RO RR RS SC SE SP TO'.split(' '),
    );

    for (const kind of Object.keys(records) as Kind[]) {
      const base = `/erp/users/${kind}`;
      const Asked = Type.Object({ ...records[kind].fields, files: Type.Array(StoredFile, { minItems: 1 }) });
      api.get(base, ({ user }) => changes.record(user, kind));
      api.get(`${base}/waiting`, ({ user }) => {
        const change = changes.waiting(user, kind);
        return change ? changes.requestTO(change) : null;
      });
      api.get(`${base}/request/:id`, { schema: { params: ById } }, ({ user, params }) =>
        changes.requestTO(changes.find(params.id, user)),
      );
      api.post(`${base}/`, { schema: { body: Asked } }, ({ user, body }) => {
        changes.ask(user, kind, body);
        return {};
      });
      api.post(`${base}/delete`, { schema: { body: ById } }, ({ user, body }) => {
        changes.withdraw(body.id, user);
        return {};
      });
    }
  },

  tools: (server, world) => {
    const Decision = Type.Object({ id: Id, status: Type.String(), message: Type.Optional(Type.String()) });
    server.post('/sandbox/hr', { schema: { body: Decision } }, ({ body }) => {
      const [hr] = world.company.people.filter(({ administrator }) => administrator);
      world.of(RecordChanges).decide(body.id, hr, body.status, body.message);
      return {};
    });
  },
};
