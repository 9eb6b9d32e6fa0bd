import type { FastifyInstance } from 'fastify';
import Type, { type TSchema } from 'typebox';
import { Locale } from 'typebox/system';
import { Check, Clean, Convert, Errors } from 'typebox/value';
import { HttpError } from './feature.ts';

/** Schemas that several calls share. The bodies, queries and paths of calls are validated before the call runs. */

export const Id = Type.Integer({ minimum: 1 });

/** The app sends null for some missing fields. */
export const Nullable = <Schema extends TSchema>(schema: Schema) =>
  Type.Optional(Type.Union([schema, Type.Null()]));

/** For paths that end in "/:id". */
export const IdParams = Type.Object({ id: Id });

export const SearchQuery = Type.Object({ text: Type.Optional(Type.String()) });

type First = 'first' | 'start' | 'pageNumber';
type Size = 'length' | 'maxResults' | 'pagesize' | 'pageSize';
const Count = Type.Optional(Type.Integer({ minimum: 0 }));

/**
 * The query parameters with which the app requests one page of a list: the index of the first row (counted from 0) and
 * the number of rows. Each server call has its own names for the two parameters.
 */
export const PageQuery = <From extends First, Long extends Size>(first: From, size: Long) =>
  ({ [first]: Count, [size]: Count }) as Record<From | Long, typeof Count>;

export type RequestedPage = Partial<Record<First | Size, number>>;

/**
 * Returns the requested page of a list. If the query doesn't limit the number of rows, the page ends with the last row
 * of the list.
 */
export function getPage<Row>(rows: readonly Row[], query: RequestedPage): Row[] {
  const first = query.first ?? query.start ?? query.pageNumber ?? 0;
  const size = query.length ?? query.maxResults ?? query.pagesize ?? query.pageSize;
  return rows.slice(first, first + (size || rows.length));
}

/** A time with its time zone: "2026-05-31T08:30:00-03:00". */
export const Timestamp = Type.String({
  pattern: /^\d{4}-\d\d-\d\dT\d\d:\d\d:\d\d(\.\d+)?(Z|[+-]\d\d:\d\d)$/,
});

export const Language = Type.Enum(['pt-BR', 'en-US', 'es-ES']);

// When the user saves a form, the app sends the form's keywords, audience and files with the following fields.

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
  preTitle: Type.Optional(Type.String()),
  title: Type.Optional(Type.String()),
  mimeType: Type.Optional(Type.String()),
  mimeTypeIcon: Type.Optional(Type.String()),
  path: Type.Optional(Type.String()),
  url: Type.Optional(Type.String()),
  secureS3Url: Type.Optional(Type.String()),
  pictureHeadline: Type.Optional(Type.Boolean()),
});

Locale.Set(Locale.pt_BR);

/**
 * Validates the input of all calls. Numbers in paths and queries arrive as text and are converted; bodies must have the
 * right types. Fields that the schema doesn't name are removed, so that they are never stored.
 */
export function enableInputValidation(server: FastifyInstance): void {
  server.setValidatorCompiler<TSchema>(({ schema, httpPart }) => (given: unknown) => {
    const value = httpPart === 'body' ? given : Convert(schema, given);
    if (Check(schema, value)) return { value: Clean(schema, value) };
    const [{ instancePath, message }] = Errors(schema, value);
    return { error: new HttpError(400, `Pedido inválido: ${httpPart}${instancePath} ${message}`) };
  });
}
