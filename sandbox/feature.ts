import type { IncomingMessage, ServerResponse } from 'node:http';
import type { TypeBoxTypeProvider } from '@fastify/type-provider-typebox';
import type { FastifyBaseLogger, FastifyInstance, RawServerDefault } from 'fastify';
import type { KeywordContentTO } from '../src/pages/skills/records.ts';
import type { KeywordTO, SearchResultTO } from '../src/records/records.ts';
import type { NoticeSource } from './notices.ts';
import type { Pod } from './pods.ts';
import type { Person } from './seed/people.ts';
import type { World } from './world.ts';

declare module 'fastify' {
  interface FastifyContextConfig {
    /** The call needs no session. */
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

/** Content with its keywords. The page of a keyword lists it. */
interface TaggedContent extends KeywordContentTO {
  keywords?: readonly KeywordTO[];
}

/**
 * Everything that the sandbox needs for one subject. Each file in `features/`, and each `index.ts` in a folder there,
 * exports one under the name `feature`. The server finds it by that name.
 */
export interface Feature {
  /** Registers the feature's server calls. Their paths are given without "/api". */
  calls?: (api: Api, world: World) => void;
  /** The feature's entries in the menu. */
  pods?: readonly Pod[];
  /** For the global search: finds the content that the person has access to, the newest first. */
  search?: Readonly<Record<string, (user: Person, world: World) => SearchResultTO[]>>;
  /** For the pages of keywords: lists all content with its keywords, the newest first. */
  taggedContents?: Readonly<Record<string, (user: Person, world: World) => TaggedContent[]>>;
  /** For notifications: the records that they open. The keys are the kinds in `seed/notices.ts`. */
  notices?: Readonly<Record<string, NoticeSource>>;
  /** Receives the app's websocket messages. */
  onSocketMessage?: (message: Readonly<Record<string, unknown>>, from: Person, world: World) => void;
  /** Registers calls below "/sandbox", which developers use by hand. */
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
