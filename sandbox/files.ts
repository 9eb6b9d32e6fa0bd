import type { FastifyInstance } from 'fastify';
import type { FileTO } from '../src/shared/records.ts';

interface StoredFile {
  name: string;
  type: string;
  content: Buffer;
}

/** What people have uploaded, kept until the sandbox ends. */
export class Files {
  private readonly files: StoredFile[] = [];

  /** Keeps the file and answers its record; its address is relative to the sandbox. */
  keep(file: StoredFile): Required<Pick<FileTO, 'id' | 'name' | 'mimeType' | 's3FileName' | 'url'>> {
    const id = this.files.push(file);
    const url = `/media/files/${id}/${encodeURIComponent(file.name)}`;
    return { id, name: file.name, mimeType: file.type, s3FileName: `${id}-${file.name}`, url };
  }

  serve(server: FastifyInstance): void {
    server.get<{ Params: { id: string } }>('/media/files/:id/:name', ({ params, headers }, reply) => {
      const file = this.files[Number(params.id) - 1];
      if (!file) return reply.callNotFound();
      // Somebody else's page must not run as part of the app.
      reply
        .type(file.type)
        .header('content-security-policy', "script-src 'none'")
        .header('accept-ranges', 'bytes');
      // Players ask for the part of a video that they need.
      const range = /^bytes=(\d+)-(\d*)$/.exec(headers.range ?? '');
      if (!range) return reply.send(file.content);
      const last = file.content.length - 1;
      const [from, to] = [Number(range[1]), Math.min(range[2] ? Number(range[2]) : last, last)];
      if (from > to)
        return reply
          .code(416)
          .header('content-range', `bytes */${last + 1}`)
          .send();
      return reply
        .code(206)
        .header('content-range', `bytes ${from}-${to}/${last + 1}`)
        .send(file.content.subarray(from, to + 1));
    });
  }
}
