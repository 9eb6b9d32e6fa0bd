/*
 * Takes a person who has forgotten the password from the search for the account to a new password.
 * The app looks up the person, opens a request, answers the identity questions if any are
 * configured, enters a new phone number, has a code sent, enters it and sets the password. The
 * later handlers find the progress in `RecoveryRequests` by the request's id and check that the
 * steps they depend on are done, so the order is enforced here and not by the app. Requests are
 * kept in memory.
 */
import { randomInt } from 'node:crypto';
import Type from 'typebox';
import { isValidPassword } from '../../../src/records/account-rules.ts';
import type { ForgotField } from '../../../src/records/records.ts';
import type { Company } from '../../company.ts';
import { type Feature, HttpError } from '../../feature.ts';
import { Id, IdParams, Nullable } from '../../schemas.ts';
import { type Person, toLowerCaseWithoutAccents } from '../../seed/people.ts';
import { addUsersWithoutPasswordRecovery } from './forgetful.ts';

/**
 * During a password recovery, the app sends this whole record with almost every request. Each request uses only some of
 * the fields.
 */
const RecoveryRecord = Type.Object({
  id: Nullable(Type.Integer()),
  userId: Nullable(Type.Integer()),
  birthday: Nullable(Type.String()),
  cpf: Nullable(Type.String()),
  rg: Nullable(Type.String()),
  primeiroNomeMae: Nullable(Type.String()),
  mobilePhone: Nullable(Type.String()),
  sendSms: Nullable(Type.Boolean()),
  tokenNumber: Nullable(Type.Union([Type.String(), Type.Integer()])),
});
type RecoveryRecord = Type.Static<typeof RecoveryRecord>;
const NewPasswordBody = Type.Object({ id: Id, userId: Id, newPassword: Type.String() });

/**
 * The progress of a password recovery. It is stored on the server, so that nobody can skip the identity questions or
 * the code by sending a forged record.
 */
interface RecoveryRequest {
  person: Person;
  /**
   * Never renewed: new ids for the request don't extend its 30 minutes.
   */
  opened: number;
  /**
   * Wrong identity answers and wrong codes count against the same number.
   */
  triesLeft: number;
  codesLeft: number;
  isIdentityConfirmed?: boolean;
  /**
   * The new phone number that the user has entered. It replaces the stored number once the user has entered the code
   * that was sent to the new number.
   */
  newPhone?: string;
  /**
   * `to` records where the code went, because `newPhone` can change after sending. A new code
   * replaces this one.
   */
  code?: { text: string; to: string; until: number };
  isCodeConfirmed?: boolean;
}

const MINUTE_MS = 60_000;
const PASSWORD_RECOVERY_LIFETIME_MS = 30 * MINUTE_MS;
const MAX_WRONG_ANSWERS_PER_PASSWORD_RECOVERY = 5;
const MAX_CODES_PER_PASSWORD_RECOVERY = 3;
const MAX_RECOVERIES_PER_PERSON_AND_HOUR = 10;

const REQUEST_EXPIRED_MESSAGE =
  'O prazo de utilização desta solicitação expirou, por favor, faça uma nova solicitação.';
const TOO_MANY_ATTEMPTS_MESSAGE = 'Muitas tentativas. Faça uma nova solicitação.';

/**
 * Only the entered CPF and RG pass through this, not the stored ones, so the stored values must
 * consist of digits alone.
 */
const removeNonDigits = (text?: string | null) => (text ?? '').replace(/\D/g, '');
/**
 * Keeps the last four digits. An empty number stays empty instead of becoming a bare mask.
 */
const maskPhoneNumber = (phone: string) => phone && `(**) *****-${phone.slice(-4)}`;
const maskEmailAddress = (email: string) => email.replace(/^(.)[^@]*/, '$1******');

/** Functions that return the stored answer and the entered answer to each identity question. */
const identityFields: Record<
  ForgotField,
  { check: string; filed: (person: Person) => string; given: (answers: RecoveryRecord) => string }
> = {
  DATA_NASCIMENTO: {
    check: 'hasBirthday',
    filed: ({ birthday }) => birthday,
    given: ({ birthday }) => birthday ?? '',
  },
  CPF: { check: 'hasCPF', filed: ({ cpf }) => cpf, given: ({ cpf }) => removeNonDigits(cpf) },
  RG: { check: 'hasRG', filed: ({ rg }) => rg, given: ({ rg }) => removeNonDigits(rg) },
  PRIMEIRO_NOME_MAE: {
    check: 'hasMotherFirstName',
    filed: ({ motherFirstName }) => toLowerCaseWithoutAccents(motherFirstName),
    // Only the entered name is trimmed. Case and accents don't matter on either side.
    given: ({ primeiroNomeMae }) => toLowerCaseWithoutAccents(primeiroNomeMae?.trim() ?? ''),
  },
};

class RecoveryRequests {
  /**
   * Several ids can lead to the same request object, which is why progress and counters are shared
   * between them.
   */
  private readonly open = new Map<number, RecoveryRequest>();
  /**
   * Start times by person id. They remain after a successful recovery, so the hourly limit still
   * holds.
   */
  private readonly started = new Map<number, number[]>();

  startPasswordRecovery(person: Person): number {
    const recent = (this.started.get(person.id) ?? []).filter((time) => time > Date.now() - 60 * MINUTE_MS);
    // The eleventh start within an hour is refused. Refused starts aren't recorded, so they don't
    // prolong the wait.
    if (recent.length >= MAX_RECOVERIES_PER_PERSON_AND_HOUR)
      throw new HttpError(429, 'Muitas tentativas. Tente novamente mais tarde.');
    this.started.set(person.id, [...recent, Date.now()]);
    return this.createRequestId({
      person,
      opened: Date.now(),
      triesLeft: MAX_WRONG_ANSWERS_PER_PASSWORD_RECOVERY,
      codesLeft: MAX_CODES_PER_PASSWORD_RECOVERY,
    });
  }

  findUnexpiredRecoveryRequest(id?: number | null): RecoveryRequest | undefined {
    // No request has the id 0, so a missing id finds nothing.
    const request = this.open.get(id ?? 0);
    return request && request.triesLeft > 0 && request.opened > Date.now() - PASSWORD_RECOVERY_LIFETIME_MS
      ? request
      : undefined;
  }

  getUnexpiredRecoveryRequest(id?: number | null): RecoveryRequest {
    const request = this.findUnexpiredRecoveryRequest(id);
    if (!request) throw new HttpError(404, REQUEST_EXPIRED_MESSAGE);
    return request;
  }

  /** Counts a wrong answer. After the last allowed attempt, the request ends. */
  recordWrongAnswer(request: RecoveryRequest): false {
    // With five tries, the first four wrong answers return false, which the handlers pass on as
    // their reply. The fifth throws, and from then on the request is no longer found.
    if (--request.triesLeft > 0) return false;
    throw new HttpError(429, TOO_MANY_ATTEMPTS_MESSAGE);
  }

  deleteRecoveryRequestsOfRequester({ person }: RecoveryRequest): void {
    // Compares the person, not the request, so other recoveries that were started for the same
    // person end too.
    for (const [id, request] of this.open) if (request.person === person) this.open.delete(id);
  }

  /** Returns a new id for the request. Earlier ids stay valid, because the app may not receive the new one. */
  createRequestId(request: RecoveryRequest): number {
    // `randomInt` needs a range below 2 ** 48, which sets the upper bound. Starting at 1 keeps 0
    // free for a record without a request.
    const id = randomInt(1, 2 ** 48 - 1);
    this.open.set(id, request);
    return id;
  }
}

/**
 * Searches for the person who has forgotten the password. Returns the record with which the app begins the recovery, or
 * an empty text if nobody is found.
 */
function createPasswordRecoveryRecord(
  company: Company,
  searchedField: 'email' | 'cpf' | 'externalCode',
  searchedText = '',
) {
  // An empty text must not match, because a person's e-mail address can be empty, as with
  // `usersWithoutPasswordRecovery.unreachable`.
  const person = company.people.find(
    (person) => searchedText !== '' && person[searchedField].toLowerCase() === searchedText.toLowerCase(),
  );
  if (!person) return '';
  if (!person.active) throw new HttpError(403, 'Usuário inativo.');
  return {
    id: 0,
    userId: person.id,
    hiddenMobilePhone: maskPhoneNumber(person.mobilePhone),
    hiddenEmail: maskEmailAddress(person.email),
  };
}

export const feature: Feature = {
  calls: (api, { company, sentMessages, sessions }) => {
    addUsersWithoutPasswordRecovery(company.people);
    const config = { open: true };
    const step = { config, schema: { body: RecoveryRecord } };
    const base = '/userdata/forgotPasswordSNS';
    const requests = new RecoveryRequests();
    // Read again for each request, so a change to the configuration applies at once.
    const asked = () => company.configuration.forgotFields ?? [];

    api.get(
      '/directory/getUserByEmail',
      { config, schema: { querystring: Type.Object({ email: Type.String() }) } },
      ({ query }) => createPasswordRecoveryRecord(company, 'email', query.email),
    );
    api.get(
      '/directory/getUserByCPF/:cpf',
      { config, schema: { params: Type.Object({ cpf: Type.String() }) } },
      ({ params }) =>
        createPasswordRecoveryRecord(
          company,
          'cpf',
          /^[\d.-]+$/.test(params.cpf) ? removeNonDigits(params.cpf) : '',
        ),
    );
    api.get(
      '/directory/getUserByExternalCode',
      { config, schema: { querystring: Type.Object({ externalCode: Type.String() }) } },
      ({ query }) => createPasswordRecoveryRecord(company, 'externalCode', query.externalCode),
    );

    for (const { check, filed } of Object.values(identityFields))
      api.get(
        `${base}/:userId/${check}`,
        { config, schema: { params: Type.Object({ userId: Id }) } },
        ({ params }) => {
          // False tells the app that the person can't answer this question, for example
          // `hasBirthday` for the demo user without a birthday.
          const person = company.findPerson(params.userId);
          return person !== undefined && filed(person) !== '';
        },
      );

    api.post(`${base}/request`, step, ({ body }) => {
      const person = company.findPerson(body.userId ?? 0);
      if (!person?.active) throw new HttpError(404, 'Usuário não cadastrado');
      return requests.startPasswordRecovery(person);
    });

    api.post(`${base}/verifyUserData`, step, ({ body }) => {
      const request = requests.getUnexpiredRecoveryRequest(body.id);
      // All answers have to match. A missing stored answer fails, or else leaving the field empty
      // would pass. Without configured questions, `every` returns true, so this flag alone proves
      // nothing.
      request.isIdentityConfirmed = asked().every((field) => {
        const { filed, given } = identityFields[field];
        return filed(request.person) !== '' && filed(request.person) === given(body);
      });
      return request.isIdentityConfirmed || requests.recordWrongAnswer(request);
    });

    api.put(`${base}/updateCellPhone`, step, ({ body }) => {
      const request = requests.getUnexpiredRecoveryRequest(body.id);
      // Without identity questions, anybody could have the code sent to their own phone.
      if (!asked().length || !request.isIdentityConfirmed)
        throw new HttpError(403, 'Confirme seus dados antes de trocar o celular.');
      const phone = removeNonDigits(body.mobilePhone);
      if (!/^\d{10,15}$/.test(phone)) throw new HttpError(400, 'Informe o celular com DDI e DDD.');
      request.newPhone = phone;
      return { ...body, hiddenMobilePhone: maskPhoneNumber(phone) };
    });

    api.put(`${base}/sendVerifyCode`, step, ({ body }) => {
      const request = requests.getUnexpiredRecoveryRequest(body.id);
      const { person, newPhone } = request;
      // `newPhone` stands for a confirmed identity here, because it is only set by
      // `updateCellPhone`, which requires the confirmation.
      if (asked().length && !newPhone)
        throw new HttpError(403, 'Confirme seus dados antes de pedir o código.');
      const to = body.sendSms ? (newPhone ?? person.mobilePhone) : person.email;
      if (!to) throw new HttpError(400, 'Erro ao enviar código. Por favor, tente novamente');
      // Compares the value before the subtraction: 3, 2 and 1 pass, 0 doesn't. The check for a
      // recipient comes first, so a missing address costs no code.
      if (request.codesLeft-- <= 0) throw new HttpError(429, TOO_MANY_ATTEMPTS_MESSAGE);
      // Padding keeps six digits: 42 becomes 000042.
      const text = String(randomInt(1_000_000)).padStart(6, '0');
      request.code = { text, to, until: Date.now() + (body.sendSms ? 2 : 10) * MINUTE_MS };
      sentMessages.printSmsOrEmail(to, `${text} é o seu código de verificação.`);
      return requests.createRequestId(request);
    });

    api.post(`${base}/verifyTokenNumber`, step, ({ body }) => {
      const request = requests.getUnexpiredRecoveryRequest(body.id);
      const { code, person, newPhone } = request;
      // An expired code costs no try, unlike a wrong one.
      if (!code || code.until < Date.now())
        throw new HttpError(410, 'O código expirou. Solicite um novo código.');
      if (String(body.tokenNumber) !== code.text) return requests.recordWrongAnswer(request);
      request.code = undefined;
      request.isCodeConfirmed = true;
      // False if the code went by e-mail or to a number entered earlier, and then the stored
      // number stays.
      if (code.to === newPhone) person.mobilePhone = newPhone;
      return true;
    });

    api.get(`${base}/getUserByForgot/:id`, { config, schema: { params: IdParams } }, ({ params }) => {
      // Uses the variant that doesn't throw, so an expired request gives an empty text, the same
      // as an unconfirmed code.
      const request = requests.findUnexpiredRecoveryRequest(params.id);
      if (!request?.isCodeConfirmed) return '';
      const { email, cpf } = request.person;
      return { ...company.toUserTO(request.person), email, cpf };
    });

    api.put(`${base}/updatePassword`, { config, schema: { body: NewPasswordBody } }, ({ body }) => {
      const request = requests.getUnexpiredRecoveryRequest(body.id);
      if (!request.isCodeConfirmed || body.userId !== request.person.id)
        throw new HttpError(403, REQUEST_EXPIRED_MESSAGE);
      // Checked before anything changes, so the request survives a rejected password and the user
      // can try another.
      if (!isValidPassword(body.newPassword)) throw new HttpError(400, 'Por favor, insira uma senha válida');
      request.person.password = body.newPassword;
      requests.deleteRecoveryRequestsOfRequester(request);
      sessions.signOutEverywhere(request.person.id);
      return {};
    });
  },
};
