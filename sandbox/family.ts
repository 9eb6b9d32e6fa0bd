import type { FastifyInstance } from 'fastify';
import type { Company } from './company.ts';
import type { Files } from './files.ts';
import type { Live } from './live.ts';
import type { Notices } from './notices.ts';
import type { Outbox } from './outbox.ts';
import type { Posts } from './posts.ts';
import type { Person } from './seed/people.ts';
import type { Search } from './search.ts';
import type { Sessions } from './sessions.ts';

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

export interface World {
  company: Company;
  posts: Posts;
  search: Search;
  sessions: Sessions;
  files: Files;
  live: Live;
  notices: Notices;
  outbox: Outbox;
}

/** The calls that begin with one path, such as "/userdata". Paths are given without the "/api" before them. */
export type Family = (api: FastifyInstance, world: World) => void;

/** An answer that says no; the app shows its message. */
export class Refusal extends Error {
  readonly statusCode: number;

  constructor(statusCode: number, message: string) {
    super(message);
    this.statusCode = statusCode;
  }
}

/** A page of a list: servers of this kind count rows, not pages. */
export const page = <Row>(rows: readonly Row[], first: unknown, size: unknown): Row[] =>
  rows.slice(Number(first) || 0, (Number(first) || 0) + (Number(size) || rows.length));
