import type { IncomingMessage, ServerResponse } from 'node:http';
import type { TypeBoxTypeProvider } from '@fastify/type-provider-typebox';
import type { FastifyBaseLogger, FastifyInstance, RawServerDefault } from 'fastify';
import type { KeywordContentTO } from '../src/pages/skills/records.ts';
import type { KeywordTO, SearchResultTO } from '../src/records/records.ts';
import type { NoticeRecordLookup } from './notices.ts';
import type { MenuEntry } from './pods.ts';
import type { Person } from './seed/people.ts';
import type { World } from './world.ts';

declare module 'fastify' {
  interface FastifyContextConfig {
    /** True if users can make this call before they sign in. */
    open?: boolean;
  }
  interface FastifyRequest {
    /** The signed-in user. The session token decides who it is, never the body or the query. */
    user: Person;
  }
}

/** Fastify with typed requests: their bodies, queries and paths have the types of the call's schema. */
export type Api = FastifyInstance<
  RawServerDefault,
  IncomingMessage,
  ServerResponse,
  FastifyBaseLogger,
  TypeBoxTypeProvider
>;

/** Content that is listed on the pages of its keywords. */
interface TaggedContent extends KeywordContentTO {
  keywords?: readonly KeywordTO[];
}

/**
 * The sandbox's server calls and data for one subject, such as polls. Each file in `features/`, and each `index.ts` in
 * a folder there, exports an object with the name `feature`, which the server loads when it starts.
 */
export interface Feature {
  /** Registers the feature's server calls. Their paths are given without "/api". */
  calls?: (api: Api, world: World) => void;
  /** The feature's entries in the menu. */
  pods?: readonly MenuEntry[];
  /** Functions for the global search. Each returns the content that the user has access to, the newest first. */
  search?: Readonly<Record<string, (user: Person, world: World) => SearchResultTO[]>>;
  /** Functions for the pages of keywords. Each returns content together with its keywords, the newest first. */
  taggedContents?: Readonly<Record<string, (user: Person, world: World) => TaggedContent[]>>;
  /** Finds the records that notifications open. The keys are the kinds of notifications in `seed/notices.ts`. */
  notices?: Readonly<Record<string, NoticeRecordLookup>>;
  /** Called for each websocket message that the app sends. */
  onSocketMessage?: (message: Readonly<Record<string, unknown>>, from: Person, world: World) => void;
  /** Registers calls below "/sandbox", which developers make by hand, for example with curl. */
  tools?: (server: Api, world: World) => void;
}

/** Makes a call fail with this status. The app displays the message. */
export class HttpError extends Error {
  readonly statusCode: number;

  constructor(statusCode: number, message: string) {
    super(message);
    this.statusCode = statusCode;
  }
}
