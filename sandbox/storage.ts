import multipart from '@fastify/multipart';
import type { FastifyRequest } from 'fastify';
import type { FileTO } from '../src/shared/records.ts';
import { type Family, Refusal } from './family.ts';

const LARGEST_FILE = 500 * 1024 * 1024;

export const storage: Family = (api, { company, files, posts }) => {
  async function store(request: FastifyRequest) {
    const part = request.isMultipart() ? await request.file() : undefined;
    if (part?.fieldname !== 'file') throw new Refusal(400, 'Nenhum arquivo recebido');
    return files.keep({ name: part.filename, type: part.mimetype, content: await part.toBuffer() });
  }

  const fileTO = (file: Awaited<ReturnType<typeof store>>): FileTO => {
    const url = company.origin + file.url;
    return { ...file, secureS3Url: url, url };
  };

  api.register(async (uploads) => {
    await uploads.register(multipart, { limits: { fileSize: LARGEST_FILE, files: 1 } });

    uploads.post('/storage/uploadFile', async (request) => fileTO(await store(request)));

    uploads.post<{ Params: { postId: string } }>('/storage/upload/nuvraMedia/:postId', async (request) => {
      const file = await store(request);
      if (!/^(image|video)\//.test(file.mimeType)) throw new Refusal(400, 'Envie uma foto ou um vídeo');
      posts.attach(request.params.postId, request.user, file);
      return fileTO(file);
    });
  });
};
