import { fileURLToPath } from 'node:url';
import files from '@fastify/static';
import type { FastifyInstance } from 'fastify';
import type { World } from './family.ts';
import { drawFace } from './seed/face.ts';

/** Pictures and clips. People's photos are drawn; the rest lies in `media/`. */
export async function media(server: FastifyInstance, { company, files: uploads }: World): Promise<void> {
  server.addHook('onSend', async (_request, reply) => {
    reply.header('access-control-allow-origin', '*').header('cache-control', 'max-age=3600');
  });
  for (const folder of ['people', 'medium']) {
    server.get<{ Params: { id: string } }>(`/media/${folder}/:id.svg`, ({ params }, reply) => {
      const person = company.person(Number(params.id));
      return person ? reply.type('image/svg+xml').send(drawFace(person)) : reply.callNotFound();
    });
  }
  uploads.serve(server);
  await server.register(files, {
    root: fileURLToPath(new URL('./media', import.meta.url)),
    prefix: '/media/',
    decorateReply: false,
  });
}
