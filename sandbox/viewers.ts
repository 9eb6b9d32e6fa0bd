import type { FastifyInstance } from 'fastify';
import { Refusal } from './family.ts';

function address(text = ''): URL {
  const url = URL.parse(text);
  if (!url || !/^https?:$/.test(url.protocol)) throw new Refusal(400, 'Endereço inválido');
  return url;
}

/** Stand in for the hosted viewers: the browser shows a PDF itself, an office file can be downloaded. */
export function viewers(server: FastifyInstance): void {
  server.get<{ Querystring: { file?: string } }>('/viewer/pdf', ({ query }, reply) =>
    reply.redirect(address(query.file).href),
  );
  server.get<{ Querystring: { src?: string } }>('/viewer/office', ({ query }, reply) => {
    const { href, pathname } = address(query.src);
    const [link, name] = [href, decodeURIComponent(pathname.split('/').pop() ?? '')].map((text) =>
      text.replace(/[&<>"']/g, (sign) => `&#${sign.charCodeAt(0)};`),
    );
    return reply
      .type('text/html; charset=utf-8')
      .send(`<!doctype html><title>${name}</title><p>${name}</p><a href="${link}" download>Baixar</a>`);
  });
}
