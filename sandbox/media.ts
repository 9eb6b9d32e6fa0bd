import { fileURLToPath } from 'node:url';
import files from '@fastify/static';
import type { FastifyInstance } from 'fastify';
import type { World } from './world.ts';

/** Pictures and clips: those of the company and those that people upload. */
export async function media(server: FastifyInstance, { files: uploads }: World): Promise<void> {
  server.addHook('onSend', async (_request, reply) => {
    reply.header('access-control-allow-origin', '*').header('cache-control', 'max-age=3600');
  });
  uploads.serve(server);
  await server.register(files, {
    root: fileURLToPath(new URL('./media', import.meta.url)),
    prefix: '/media/',
    decorateReply: false,
  });
}
