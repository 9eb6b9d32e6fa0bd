import type { FastifyInstance } from 'fastify';
import Type, { type TSchema } from 'typebox';
import { Locale } from 'typebox/system';
import { Check, Clean, Convert, Errors } from 'typebox/value';
import { HttpError } from './feature.ts';

/** What several calls take, for their schemas: bodies, queries and paths are checked before a call is answered. */

export const Id = Type.Integer({ minimum: 1 });

/** May be missing or null, which apps use alike. */
export const Maybe = <Schema extends TSchema>(schema: Schema) =>
  Type.Optional(Type.Union([schema, Type.Null()]));

/** For paths that end in "/:id". */
export const ById = Type.Object({ id: Id });

export const Search = Type.Object({ text: Type.Optional(Type.String()) });

type First = 'first' | 'start' | 'pageNumber';
type Size = 'length' | 'maxResults' | 'pagesize' | 'pageSize';
const Count = Type.Optional(Type.Integer({ minimum: 0 }));

/** Which part of a list is wanted. Each call has names of its own for the first row, counted from 0, and the size. */
export const Part = <From extends First, Long extends Size>(first: From, size: Long) =>
  ({ [first]: Count, [size]: Count }) as Record<From | Long, typeof Count>;

export type WantedPart = Partial<Record<First | Size, number>>;

/** The part that a query asks for; without a size all that follows. */
export function page<Row>(rows: readonly Row[], query: WantedPart): Row[] {
  const first = query.first ?? query.start ?? query.pageNumber ?? 0;
  const size = query.length ?? query.maxResults ?? query.pagesize ?? query.pageSize;
  return rows.slice(first, first + (size || rows.length));
}

/** A point in time with its zone: "2026-05-31T08:30:00-03:00". */
export const Moment = Type.String({ pattern: /^\d{4}-\d\d-\d\dT\d\d:\d\d:\d\d(\.\d+)?(Z|[+-]\d\d:\d\d)$/ });

/** A language of the app. */
export const Language = Type.Enum(['pt-BR', 'en-US', 'es-ES']);

/** Records as forms hand them back. */
export const Keyword = Type.Object({ id: Id, name: Type.String() });

export const Audience = Type.Array(
  Type.Object({
    id: Id,
    type: Type.String(),
    title: Type.String(),
    stringType: Type.String(),
    companyDepartment: Type.Optional(Type.String()),
  }),
);

export const StoredFile = Type.Object({
  id: Type.Optional(Id),
  name: Type.Optional(Type.String()),
  mimeType: Type.Optional(Type.String()),
  mimeTypeIcon: Type.Optional(Type.String()),
  path: Type.Optional(Type.String()),
  url: Type.Optional(Type.String()),
  secureS3Url: Type.Optional(Type.String()),
  pictureHeadline: Type.Optional(Type.Boolean()),
});

Locale.Set(Locale.pt_BR);

/**
 * Addresses hold only text, so numbers are read from it; a body has to say what it means.
 * What the schema does not name never reaches the code, which may keep what it gets.
 */
export function checkSchemas(server: FastifyInstance): void {
  server.setValidatorCompiler<TSchema>(({ schema, httpPart }) => (given: unknown) => {
    const value = httpPart === 'body' ? given : Convert(schema, given);
    if (Check(schema, value)) return { value: Clean(schema, value) };
    const [{ instancePath, message }] = Errors(schema, value);
    return { error: new HttpError(400, `Pedido inválido: ${httpPart}${instancePath} ${message}`) };
  });
}
