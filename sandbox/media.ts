import { fileURLToPath } from 'node:url';
import files from '@fastify/static';
import type { FastifyInstance } from 'fastify';
import type { World } from './world.ts';

/** The app builds the addresses of these files itself, so they have no signature. */
const MEDIA_PATH_WITHOUT_SIGNATURE = /^\/media\/(medium\/|[^/]+$)/;

/** Serves the company's pictures and videos, and uploaded files. */
export async function serveMedia(
  server: FastifyInstance,
  { files: uploads, responses }: World,
): Promise<void> {
  server.addHook('onRequest', async ({ url }, reply) => {
    if (!MEDIA_PATH_WITHOUT_SIGNATURE.test(url) && !responses.hasValidSignature(url))
      return reply.code(403).send({ message: '' });
  });
  server.addHook('onSend', async (_request, reply) => {
    reply.header('access-control-allow-origin', '*').header('cache-control', 'max-age=3600');
  });
  uploads.registerDownloadEndpoint(server);
  await server.register(files, {
    root: fileURLToPath(new URL('./media', import.meta.url)),
    prefix: '/media/',
    decorateReply: false,
  });
}
