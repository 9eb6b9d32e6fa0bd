import { HttpEventType } from '@angular/common/http';
import { inject, Service, signal } from '@angular/core';
import { lastValueFrom, Subject, takeUntil, tap } from 'rxjs';
import type { FileTO } from '../shared/records';
import { Api } from './api';
import type { Outcome } from './busy';

/** One file on its way to the server, with a progress and an end of its own. */
export class Upload<Answer> {
  private readonly sent = signal(0);
  private readonly stage = signal<'waiting' | 'running' | 'stored' | 'failed' | 'cancelled'>('waiting');
  private readonly cancelled = new Subject<void>();

  /** 0 to 100. */
  readonly percentage = this.sent.asReadonly();
  readonly state = this.stage.asReadonly();

  constructor(
    private readonly api: Api,
    private readonly path: string,
    private readonly file: Blob,
    private readonly name: string,
  ) {}

  /** Sends the file; after a failure it can be sent again. */
  async send(): Promise<Outcome<Answer>> {
    const form = new FormData();
    form.append('file', this.file, this.name);
    this.sent.set(0);
    this.stage.set('running');
    try {
      const end = await lastValueFrom(
        this.api.upload<Answer>(this.path, form).pipe(
          tap((event) => {
            if (event.type === HttpEventType.UploadProgress && event.total)
              this.sent.set(Math.round((100 * event.loaded) / event.total));
          }),
          takeUntil(this.cancelled),
        ),
      );
      if (end.type !== HttpEventType.Response) throw new Error('The upload was cancelled');
      this.stage.set('stored');
      return { ok: true, value: end.body as Answer };
    } catch (error) {
      this.sent.set(0);
      this.stage.update((stage) => (stage === 'cancelled' ? stage : 'failed'));
      return { ok: false, error };
    }
  }

  cancel(): void {
    if (this.stage() !== 'running') return;
    this.stage.set('cancelled');
    this.cancelled.next();
  }
}

/** Brings files to the server's storage. */
@Service()
export class Uploader {
  private readonly api = inject(Api);

  /** An upload of the bytes under the given file name; `send` starts it. */
  prepare<Answer = FileTO>(path: string, file: Blob, name: string): Upload<Answer> {
    return new Upload(this.api, path, file, name);
  }
}
