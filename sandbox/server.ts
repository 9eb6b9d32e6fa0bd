import { existsSync, globSync } from 'node:fs';
import { fileURLToPath } from 'node:url';
import { constants } from 'node:zlib';
import compression from '@fastify/compress';
import cors from '@fastify/cors';
import files from '@fastify/static';
import type { TypeBoxTypeProvider } from '@fastify/type-provider-typebox';
import fastify from 'fastify';
import type { CompanyOptions } from './company.ts';
import { Faults } from './faults.ts';
import { type Api, type Feature, HttpError } from './feature.ts';
import { FileStore } from './files.ts';
import { serveMedia } from './media.ts';
import { removeUrlSignatures } from './responses.ts';
import { enableInputValidation } from './schemas.ts';
import { registerDocumentViewerPages } from './viewers.ts';
import { World } from './world.ts';

const folder = new URL('./features/', import.meta.url);
const features = await Promise.all(
  globSync('{*,*/index}.ts', { cwd: fileURLToPath(folder) })
    .sort()
    .map(async (file) => ((await import(new URL(file, folder).href)) as { feature: Feature }).feature),
);

export interface Options extends CompanyOptions {
  port?: number;
  /** The computer's address in its network. Without it, only this computer can connect. */
  host?: string;
  /** Compresses responses, as over a real network. On a single computer that only costs time. */
  compress?: boolean;
}

export interface Sandbox extends World {
  url: string;
  faults: Faults;
  close(): Promise<void>;
}

/** Starts the sandbox with a new company. One address serves the app, the API and the files. */
export async function startSandbox({
  port = 0,
  host,
  compress = false,
  ...options
}: Options = {}): Promise<Sandbox> {
  const world = new World(features, options);
  const faults = new Faults();
  const server: Api = fastify({
    routerOptions: { ignoreTrailingSlash: false },
    forceCloseConnections: true,
  }).withTypeProvider<TypeBoxTypeProvider>();
  // The phone apps send requests from these origins.
  await server.register(cors, {
    origin: ['https://localhost', 'capacitor://localhost'],
    methods: ['GET', 'POST', 'PUT', 'DELETE'],
  });
  faults.registerFaultInjection(server);
  enableInputValidation(server);
  await world.live.registerSocketEndpoints(server);
  for (const { tools } of features) tools?.(server, world);
  if (compress)
    await server.register(compression, {
      encodings: ['br', 'gzip'],
      brotliOptions: { params: { [constants.BROTLI_PARAM_QUALITY]: 9 } },
    });

  await server.register(
    async (api) => {
      api.decorateRequest('user');
      api.addHook('onRequest', (request, _reply, done) => {
        const user = world.sessions.findPersonBySessionToken(
          request.headers.authorization?.replace(/^Bearer /, ''),
        );
        if (user) request.user = user;
        done(user || request.routeOptions.config.open ? undefined : new HttpError(401, 'Sessão expirada'));
      });
      // The app may declare JSON for a request without a body.
      api.addContentTypeParser('application/json', { parseAs: 'string' }, (_request, body, done) => {
        try {
          done(null, body === '' ? null : JSON.parse(removeUrlSignatures(body as string)));
        } catch (error) {
          done(new HttpError(400, (error as Error).message));
        }
      });
      api.addHook('onRoute', (route) => {
        const { handler } = route;
        route.handler = async function (request, reply) {
          const returned = handler.call(this, request, reply);
          if (returned === reply) return reply;
          const record: unknown = await returned;
          return reply.sent ? reply : world.responses.write(request, reply, record);
        };
      });
      await FileStore.registerUploadParser(api);
      for (const { calls } of features) calls?.(api, world);
    },
    { prefix: '/api' },
  );
  server.register(serveMedia, world);
  registerDocumentViewerPages(server);

  const app = fileURLToPath(new URL('../dist/app/browser', import.meta.url));
  if (existsSync(app)) {
    await server.register(files, {
      root: app,
      preCompressed: compress,
      // Files with a hash in their name never change, so browsers can cache them.
      setHeaders: (reply, path) => {
        if (!path.includes('/assets/') && /-[\w-]{8}\.\w+(\.br)?$/.test(path))
          reply.header('cache-control', 'max-age=31536000, immutable');
      },
    });
    // There is no file for the address of a page, such as "/news". The server returns the app, which then opens the
    // page.
    server.setNotFoundHandler((request, reply) =>
      request.method === 'GET' && !/^\/api\/|\.\w+$/.test(request.url.split('?')[0])
        ? reply.sendFile('index.html')
        : reply.code(404).send({ message: '' }),
    );
  }

  const url = (await server.listen({ port, host }))
    .replace('[::1]', 'localhost')
    .replace('127.0.0.1', 'localhost');
  world.company.origin = url;
  return Object.assign(world, { url, faults, close: () => server.close() });
}
