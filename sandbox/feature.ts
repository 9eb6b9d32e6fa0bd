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
    /** Answered without a session. */
    open?: boolean;
  }
  interface FastifyRequest {
    /** Who asks, by the token; never by what the request says. */
    user: Person;
  }
}

/** The server, which knows the types of a call's body, query and path from its schema. */
export type Api = FastifyInstance<
  RawServerDefault,
  IncomingMessage,
  ServerResponse,
  FastifyBaseLogger,
  TypeBoxTypeProvider
>;

/** A content with its keywords, as the lists of a keyword show it. */
interface TaggedContent extends KeywordContentTO {
  keywords?: readonly KeywordTO[];
}

/**
 * All that one subject brings to the sandbox. Each file of `features/`, and each `index.ts` in a folder there,
 * exports one under the name `feature` and is found by that.
 */
export interface Feature {
  /** Answers its calls. Paths are given without the "/api" before them. */
  calls?: (api: Api, world: World) => void;
  /** Its modules in the menu. */
  pods?: readonly Pod[];
  /** What a person finds in the global search, by pod type, the newest first. */
  search?: Readonly<Record<string, (user: Person, world: World) => SearchResultTO[]>>;
  /** What carries keywords, by pod type, the newest first. */
  taggedContents?: Readonly<Record<string, (user: Person, world: World) => TaggedContent[]>>;
  /** The items that its notices tell of, by the names of `seed/notices.ts`. */
  notices?: Readonly<Record<string, NoticeSource>>;
  /** Takes what somebody's app says over the websocket. */
  onSocketMessage?: (message: Readonly<Record<string, unknown>>, from: Person, world: World) => void;
  /** Calls below "/sandbox", to try things by hand. */
  tools?: (server: Api, world: World) => void;
}

/** An answer that says no; the app shows its message. */
export class HttpError extends Error {
  readonly statusCode: number;

  constructor(statusCode: number, message: string) {
    super(message);
    this.statusCode = statusCode;
  }
}
