import { randomInt } from 'node:crypto';
import { extname } from 'node:path';
import multipart from '@fastify/multipart';
import type { FastifyRequest } from 'fastify';
import Type from 'typebox';
import type { FileTO } from '../src/records/records.ts';
import type { Company } from './company.ts';
import { type Api, HttpError } from './feature.ts';
import { Id } from './schemas.ts';
import type { Person } from './seed/people.ts';

interface StoredFile {
  name: string;
  type: string;
  content: Buffer;
  owner?: Person;
}

type StoredFileTO = Required<Pick<FileTO, 'id' | 'name' | 'mimeType' | 's3FileName' | 'secureS3Url' | 'url'>>;

/**
 * File types that a browser displays without running scripts. SVG pictures are missing, as they can contain scripts.
 */
const INLINE_MIME_TYPES = /^(image\/(?!svg)|video\/|audio\/|application\/pdf$)/;
const MAX_FILE_BYTES = 500 * 1024 * 1024;

/** The files that people have uploaded. They are kept in memory. */
export class FileStore {
  private readonly company: Company;
  /** Files by id. The ids can't be guessed, because a file's address opens it without a session. */
  private readonly files = new Map<number, StoredFile>();

  constructor(company: Company) {
    this.company = company;
  }

  /**
   * Stores the uploaded file and returns its record. Rejects the file if `acceptedMimeTypes` doesn't match its type.
   */
  async receiveUpload(request: FastifyRequest, acceptedMimeTypes = /./): Promise<StoredFileTO> {
    const part = request.isMultipart() ? await request.file() : undefined;
    if (part?.fieldname !== 'file') throw new HttpError(400, 'Nenhum arquivo recebido');
    const { filename: name, mimetype: mimeType } = part;
    if (!acceptedMimeTypes.test(mimeType)) {
      // The rest of the file must be read before the server can answer.
      part.file.resume();
      throw new HttpError(400, 'Este tipo de arquivo não é aceito aqui');
    }
    return this.storeFile({ name, type: mimeType, content: await part.toBuffer(), owner: request.user });
  }

  storeFile(file: StoredFile): StoredFileTO {
    const id = randomInt(1, 2 ** 47);
    this.files.set(id, file);
    return this.toStoredFileTO(id, file);
  }

  /** Returns a file that this person has uploaded. Knowing the id of somebody else's file is not enough. */
  getOwnFile(id: number, person: Person): StoredFileTO {
    return this.toStoredFileTO(id, this.getUploadedFileOf(id, person));
  }

  /** Replaces the file's name, which could reveal its owner. */
  renameFile(id: number, person: Person, name: string): StoredFileTO {
    const file = this.getUploadedFileOf(id, person);
    file.name = name + extname(file.name);
    return this.toStoredFileTO(id, file);
  }

  private getUploadedFileOf(id: number, person: Person): StoredFile {
    const file = this.files.get(id);
    if (file?.owner !== person) throw new HttpError(400, 'Arquivo desconhecido');
    return file;
  }

  private toStoredFileTO(id: number, { name, type: mimeType }: StoredFile): StoredFileTO {
    const url = this.company.toAbsoluteUrl(`/media/files/${id}/${encodeURIComponent(name)}`);
    return { id, name, mimeType, s3FileName: `${id}-${name}`, secureS3Url: url, url };
  }

  static async registerUploadParser(api: Api): Promise<void> {
    await api.register(multipart, { limits: { fileSize: MAX_FILE_BYTES, files: 1 } });
  }

  registerDownloadEndpoint(server: Api): void {
    server.get(
      '/media/files/:id/:name',
      { schema: { params: Type.Object({ id: Id }) } },
      ({ params, headers }, reply) => {
        const file = this.files.get(params.id);
        if (!file) return reply.callNotFound();
        reply
          .type(file.type)
          // An uploaded HTML page must not run as part of the app.
          .header('content-disposition', INLINE_MIME_TYPES.test(file.type) ? 'inline' : 'attachment')
          .header('x-content-type-options', 'nosniff')
          .header('accept-ranges', 'bytes');
        // Video players request only the part of a file that they need.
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
      },
    );
  }
}
