import { existsSync } from 'node:fs';
import { fileURLToPath } from 'node:url';
import { constants } from 'node:zlib';
import compress from '@fastify/compress';
import files from '@fastify/static';
import fastify from 'fastify';
import { audience } from './audience.ts';
import { chat } from './chat.ts';
import { Company, type CompanyOptions } from './company.ts';
import { companyCatalog } from './company-catalog.ts';
import { directory } from './directory.ts';
import { expertiseBadge } from './expertise-badge.ts';
import { type Family, Refusal, type World } from './family.ts';
import { Faults } from './faults.ts';
import { Files } from './files.ts';
import { group } from './group.ts';
import { keyword } from './keyword.ts';
import { Live } from './live.ts';
import { media } from './media.ts';
import { meeting } from './meeting.ts';
import { mention } from './mention.ts';
import { Notices } from './notices.ts';
import { notification } from './notification.ts';
import { nuvra } from './nuvra.ts';
import { Outbox } from './outbox.ts';
import { pod } from './pod.ts';
import { Posts } from './posts.ts';
import { recovery } from './recovery.ts';
import { Search, search } from './search.ts';
import { Sessions } from './sessions.ts';
import { signUp } from './sign-up.ts';
import { storage } from './storage.ts';
import { system } from './system.ts';
import { team } from './team.ts';
import { userdata } from './userdata.ts';
import { viewers } from './viewers.ts';
import { welcome } from './welcome.ts';

const families: Family[] = [
  audience,
  chat,
  companyCatalog,
  directory,
  expertiseBadge,
  group,
  meeting,
  keyword,
  mention,
  notification,
  nuvra,
  pod,
  recovery,
  search,
  signUp,
  storage,
  system,
  team,
  userdata,
  welcome,
];

export interface Options extends CompanyOptions {
  port?: number;
}

export interface Sandbox extends World {
  url: string;
  faults: Faults;
  close(): Promise<void>;
}

/** Starts a company of its own: app, server and data from one address, fresh each time. */
export async function start({ port = 0, ...options }: Options = {}): Promise<Sandbox> {
  const company = new Company(options);
  const sessions = new Sessions();
  const posts = new Posts(company);
  const notices = new Notices(company, posts);
  const live = new Live({ company, sessions, notices });
  const world: World = {
    company,
    posts,
    search: new Search(),
    sessions,
    files: new Files(),
    notices,
    live,
    outbox: new Outbox(),
  };
  const faults = new Faults();
  const server = fastify({ routerOptions: { ignoreTrailingSlash: false }, forceCloseConnections: true });
  faults.watch(server);
  await live.watch(server);
  await server.register(compress, {
    encodings: ['br', 'gzip'],
    brotliOptions: { params: { [constants.BROTLI_PARAM_QUALITY]: 9 } },
  });

  await server.register(
    (api) => {
      api.decorateRequest('user');
      api.addHook('onRequest', (request, _reply, done) => {
        const user = world.sessions.find(request.headers.authorization?.replace(/^Bearer /, ''));
        if (user) request.user = user;
        done(user || request.routeOptions.config.open ? undefined : new Refusal(401, 'Sessão expirada'));
      });
      // What the contract calls "text" is text, and a call without a body may still say that it is JSON.
      api.addContentTypeParser('application/json', { parseAs: 'string' }, (_request, body, done) => {
        try {
          done(null, body === '' ? null : JSON.parse(body as string));
        } catch (error) {
          done(new Refusal(400, (error as Error).message));
        }
      });
      for (const family of families) family(api, world);
    },
    { prefix: '/api' },
  );
  server.register(media, world);
  viewers(server);

  const app = fileURLToPath(new URL('../dist/app/browser', import.meta.url));
  if (existsSync(app)) {
    await server.register(files, { root: app });
    // Screens have addresses of their own; the app itself finds the screen.
    server.setNotFoundHandler((request, reply) =>
      request.method === 'GET' && !/^\/api\/|\.\w+$/.test(request.url.split('?')[0])
        ? reply.sendFile('index.html')
        : reply.code(404).send({ message: '' }),
    );
  }

  const url = (await server.listen({ port })).replace('[::1]', 'localhost').replace('127.0.0.1', 'localhost');
  company.origin = url;
  return { ...world, url, faults, close: () => server.close() };
}
