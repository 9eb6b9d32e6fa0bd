import { HttpEventType } from '@angular/common/http';
import { computed, inject, Service, signal } from '@angular/core';
import { defer, fromEvent, identity, lastValueFrom, takeUntil, tap } from 'rxjs';
import { fileKind } from '../records/file-kind';
import type { FileTO } from '../records/records';
import { Api } from './api';
import { AtWork } from './at-work';
import { errorMessageOr, type Outcome } from './busy';
import { Messages } from './messages';
import { retryUntilReached, STALLED_AFTER_MS } from './until-reached';
import { type ConversionOptions, VideoConverter } from './video-converter';

/** The names under which the server's storage takes files; documents keep their own. */
const sentNames = { image: 'default_user.jpg', video: 'video.mp4', audio: 'audio.mp3', document: undefined };

/** Such a name says nothing to people. */
export const isSentName = (name?: string): boolean => name === sentNames.image;

/** How long the server may be busy with what it has received, in milliseconds: ten seconds for each megabyte. */
const TIME_PER_BYTE = 0.01;

type Stage =
  | 'converting'
  | 'ready'
  | 'sending'
  | 'waiting'
  | 'stored'
  | 'final'
  | 'failed'
  | 'doubtful'
  | 'unreadable'
  | 'cancelled';

export interface Sending {
  /** The call that stores it. */
  path: string;
  /** The file's name on the server, where the call wants one of its own. */
  name?: string;
  /** What the user is told when it fails. */
  failure?: string;
  /** While the server can't be reached it waits and goes on by itself. */
  patient?: boolean;
  /** The call stores a part of a record, and tells of no file. */
  isPart?: boolean;
}

/** An answer without a file may come from something that stands before the server: nothing is stored then. */
const namesFile = (answer: unknown): boolean => {
  const { id, name, url, secureS3Url } = (answer ?? {}) as FileTO;
  return !!(id ?? name ?? url ?? secureS3Url);
};

const running: readonly Stage[] = ['converting', 'sending', 'waiting'];

/** A chosen file on its way to the server, with a progress and an end of its own. */
export class Upload<Answer = FileTO> {
  private readonly step = signal<Stage>('ready');
  private readonly done = signal(0);
  private readonly picture = signal<string | undefined>(undefined);
  private readonly ending = new AbortController();
  /** The user has given it up, or all is done. */
  readonly cancelled = fromEvent(this.ending.signal, 'abort');
  private stored?: Outcome<Answer>;
  /** What was said of the last failure. */
  private told?: string;
  private preparing: Promise<boolean> = Promise.resolve(true);

  /** An earlier try may have got through without an answer. */
  isRetried: boolean;
  readonly stage = this.step.asReadonly();
  /** 0 to 100, of the conversion or of what is sent. */
  readonly percentage = this.done.asReadonly();
  readonly isRunning = computed(() => running.includes(this.step()));
  readonly canRetry = computed(() => this.step() === 'failed' || this.step() === 'doubtful');
  /** The address of the picture itself, or of a converted clip's still picture. */
  readonly preview = this.picture.asReadonly();
  readonly kind;

  constructor(
    private readonly services: { api: Api; messages: Messages; converter: VideoConverter; work: AtWork },
    private content: File,
    answer?: Answer,
  ) {
    if (answer) this.stored = { ok: true, value: answer };
    this.isRetried = !!answer;
    this.kind = fileKind(content);
    if (this.kind === 'image') this.show(content);
  }

  get file(): File {
    return this.content;
  }

  /** What the server has said of the stored file. */
  get answer(): Answer | undefined {
    return this.stored?.ok ? this.stored.value : undefined;
  }

  /** Makes a clip or a recorded sound play everywhere. Answers whether that worked; if not, the user is told. */
  convert(): Promise<boolean> {
    const { converter } = this.services;
    return (this.preparing = this.prepare(async (options) => {
      if (this.kind === 'audio') return converter.convertSound(this.content, options);
      const { video, thumbnail } = await converter.convert(this.content, options);
      this.show(thumbnail);
      return video;
    }));
  }

  /** Takes away what a phone writes beside a video's pictures and sound. Answers whether that worked. */
  clean(): Promise<boolean> {
    return (this.preparing = this.prepare((options) => this.services.converter.clean(this.content, options)));
  }

  /** Sends the file once it is ready. After a failure it can be sent again; what is stored is not sent twice. */
  async send({ path, name, failure = 'Erro ao salvar', patient, isPart }: Sending): Promise<Outcome<Answer>> {
    if (this.stored) {
      this.step.set('stored');
      return this.stored;
    }
    if (!(await this.preparing) || this.isCancelled)
      return { ok: false, error: new Error('There is nothing to send') };
    const form = new FormData();
    form.append('file', this.content, name ?? sentNames[this.kind] ?? this.content.name);
    try {
      const sending = defer(() => {
        this.done.set(0);
        this.step.set('sending');
        // A stored file is displayed nowhere until a record names it.
        const api = isPart ? this.services.api : this.services.api.withoutRefresh;
        return api.upload<Answer>(path, form);
      }).pipe(
        patient
          ? retryUntilReached(() => this.markWaiting(), STALLED_AFTER_MS + this.content.size * TIME_PER_BYTE)
          : identity,
        tap((event) => {
          if (event.type === HttpEventType.UploadProgress && event.total)
            this.done.set(Math.round((100 * event.loaded) / event.total));
        }),
        takeUntil(this.cancelled),
      );
      const end = await this.services.work.during(lastValueFrom(sending));
      if (end.type !== HttpEventType.Response) throw new Error('The upload was cancelled');
      if (!isPart && !namesFile(end.body)) throw new Error('The server names no file');
      this.step.set('stored');
      if (this.told) this.services.messages.withdraw(this.told);
      return (this.stored = { ok: true, value: end.body as Answer });
    } catch (error) {
      this.done.set(0);
      if (this.isCancelled) return { ok: false, error };
      this.step.set('failed');
      this.told = errorMessageOr(failure, 'O arquivo é grande demais')(error);
      void this.services.messages.presentToast(this.told, 'danger');
      return { ok: false, error };
    }
  }

  /** The server can't be reached: it goes on by itself, or can be given up. */
  markWaiting(): void {
    this.done.set(0);
    this.step.set('waiting');
  }

  /** It waits for another try. */
  markReady(): void {
    if (this.canRetry()) this.step.set('ready');
  }

  /** It is stored, and what follows can't be taken back any more. */
  markFinal(): void {
    this.step.set('final');
  }

  /** It may have arrived, which only the user can tell. */
  markDoubtful(): void {
    this.step.set('doubtful');
  }

  /** It can be tried again. */
  markFailed(): void {
    if (!this.canRetry()) this.step.set('failed');
  }

  /** Ends what is under way, and lets go of the file. */
  cancel(): void {
    if (this.step() !== 'stored') this.step.set('cancelled');
    this.ending.abort();
    URL.revokeObjectURL(this.picture() ?? '');
  }

  /** The screen has gone: what is being sent still arrives, everything else ends. */
  release(): void {
    if (this.step() === 'sending' || this.step() === 'waiting') URL.revokeObjectURL(this.picture() ?? '');
    else this.cancel();
  }

  private get isCancelled(): boolean {
    return this.ending.signal.aborted;
  }

  private async prepare(change: (options: ConversionOptions) => Promise<File>): Promise<boolean> {
    this.step.set('converting');
    try {
      this.content = await change({
        progress: (percentage) => this.done.set(percentage),
        signal: this.ending.signal,
      });
      if (this.isCancelled) return false;
      this.done.set(100);
      this.step.set('ready');
      return true;
    } catch (error) {
      if (this.isCancelled) return false;
      console.error(error);
      this.step.set('unreadable');
      void this.services.messages.presentToast('Transcode Error', 'danger');
      return false;
    }
  }

  private show(picture: Blob): void {
    if (!this.isCancelled) this.picture.set(URL.createObjectURL(picture));
  }
}

/** Brings files to the server's storage. */
@Service()
export class Uploader {
  private readonly services = {
    api: inject(Api),
    messages: inject(Messages),
    converter: inject(VideoConverter),
    work: inject(AtWork),
  };

  /** An upload of the file; `send` starts it. With the server's `answer` it is stored already. */
  prepare<Answer = FileTO>(file: File, answer?: Answer): Upload<Answer> {
    return new Upload(this.services, file, answer);
  }
}

/**
 * Several uploads at once: each stays in the list until it is stored, or the user gives it up. Where only so many are
 * `free` to run, the others wait for their turn.
 */
export class UploadList<Answer = FileTO> {
  private readonly uploads = signal<readonly Upload<Answer>[]>([]);
  /** Those that run or wait for their turn. */
  private readonly tried = new Set<Upload<Answer>>();
  private readonly queue: (() => void)[] = [];

  readonly all = this.uploads.asReadonly();
  readonly isRunning = computed(() => this.uploads().some((upload) => upload.isRunning()));

  /** `store` sends the file and does what follows; it answers whether that is done, else it can be tried again. */
  constructor(
    private readonly store: (upload: Upload<Answer>) => Promise<boolean>,
    private free = Infinity,
  ) {}

  async add(upload: Upload<Answer> | undefined): Promise<void> {
    if (!upload) return;
    this.uploads.update((uploads) => [...uploads, upload]);
    await this.retry(upload);
  }

  async retry(upload: Upload<Answer>): Promise<void> {
    if (this.tried.has(upload)) return;
    this.tried.add(upload);
    upload.isRetried ||= upload.stage() === 'failed';
    upload.markReady();
    if (this.free) this.free--;
    else await new Promise<void>((resolve) => this.queue.push(resolve));
    const isDone = upload.stage() === 'cancelled' || (await this.store(upload));
    const next = this.queue.shift();
    if (next) next();
    else this.free++;
    this.tried.delete(upload);
    if (isDone || upload.stage() === 'unreadable') this.remove(upload);
    else upload.markFailed();
  }

  release(): void {
    for (const upload of this.uploads()) upload.release();
  }

  remove(upload: Upload<Answer>): void {
    upload.cancel();
    this.uploads.update((uploads) => uploads.filter((other) => other !== upload));
  }
}
