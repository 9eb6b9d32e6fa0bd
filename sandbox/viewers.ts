import Type from 'typebox';
import { type Api, HttpError } from './feature.ts';

function parseWebAddress(text: string): URL {
  const url = URL.parse(text);
  if (!url || !/^https?:$/.test(url.protocol)) throw new HttpError(400, 'Endereço inválido');
  return url;
}

/**
 * In production, the app opens documents in viewers on other servers. The sandbox replaces these viewers: the browser
 * itself displays PDF files, and office files can be downloaded.
 */
export function registerDocumentViewerPages(server: Api): void {
  server.get(
    '/viewer/pdf',
    { schema: { querystring: Type.Object({ file: Type.String() }) } },
    ({ query }, reply) => reply.redirect(parseWebAddress(query.file).href),
  );
  server.get(
    '/viewer/office',
    { schema: { querystring: Type.Object({ src: Type.String() }) } },
    ({ query }, reply) => {
      const { href, pathname } = parseWebAddress(query.src);
      const [link, name] = [href, decodeURIComponent(pathname.split('/').pop() ?? '')].map((text) =>
        text.replace(/[&<>"']/g, (sign) => `&#${sign.charCodeAt(0)};`),
      );
      return reply
        .type('text/html; charset=utf-8')
        .send(`<!doctype html><title>${name}</title><p>${name}</p><a href="${link}" download>Baixar</a>`);
    },
  );
}
