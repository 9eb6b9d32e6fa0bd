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

/** The file names that the server's storage expects. Documents keep their own names. */
const sentNames = { image: 'default_user.jpg', video: 'video.mp4', audio: 'audio.mp3', document: undefined };

/** All uploaded pictures have the same name on the server, so pages should not display it. */
export const isSentName = (name?: string): boolean => name === sentNames.image;

/** The server may take this long to process a file, in milliseconds for each byte: ten seconds for each megabyte. */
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
  /** The server call that stores the file. */
  path: string;
  /** The name to send the file with, if the call expects a certain one. */
  name?: string;
  /** The error message if the upload fails. */
  failure?: string;
  /** While the server can't be reached, the upload waits and is then tried again. Otherwise it fails. */
  patient?: boolean;
  /** The call adds the file to a record at once, and its response does not describe the file. */
  isPart?: boolean;
}

/** A response that does not describe a file may come from a proxy. The file has not been stored then. */
const namesFile = (response: unknown): boolean => {
  const { id, name, url, secureS3Url } = (response ?? {}) as FileTO;
  return !!(id ?? name ?? url ?? secureS3Url);
};

const running: readonly Stage[] = ['converting', 'sending', 'waiting'];

/**
 * Uploads one file to the server, and shows the progress and errors to the user. `stage` is
 * - "ready" while the upload waits to be sent,
 * - "converting" while a video or a recording is converted, and "unreadable" if that fails,
 * - "sending", or "waiting" while the server can't be reached,
 * - "stored" when the server has the file, and "final" when the next step can't be cancelled any more, such as adding
 *   the file to an album,
 * - "failed" if the user can try again, and "doubtful" if the server may have completed the next step although its
 *   response was lost,
 * - "cancelled" when the upload has been cancelled or removed from its list.
 *
 * A stored file is never sent again: after a failure in the next step, `send` returns the stored file at once.
 */
export class Upload<StoredFile = FileTO> {
  private readonly step = signal<Stage>('ready');
  private readonly done = signal(0);
  private readonly picture = signal<string | undefined>(undefined);
  private readonly ending = new AbortController();
  /** Emits when the upload has been cancelled or removed from its list. */
  readonly cancelled = fromEvent(this.ending.signal, 'abort');
  private stored?: Outcome<StoredFile>;
  /** The displayed error, which disappears when the next attempt succeeds. */
  private told?: string;
  private preparing: Promise<boolean> = Promise.resolve(true);

  /** True from the second attempt on. The first one may have succeeded although its response was lost. */
  isRetried: boolean;
  readonly stage = this.step.asReadonly();
  /** Progress of the conversion or of the upload, 0 to 100. */
  readonly percentage = this.done.asReadonly();
  readonly isRunning = computed(() => running.includes(this.step()));
  readonly canRetry = computed(() => this.step() === 'failed' || this.step() === 'doubtful');
  /** The address of the picture, or of a converted video's poster image. */
  readonly preview = this.picture.asReadonly();
  readonly kind;

  constructor(
    private readonly services: { api: Api; messages: Messages; converter: VideoConverter; work: AtWork },
    private content: File,
    storedFile?: StoredFile,
  ) {
    if (storedFile) this.stored = { ok: true, value: storedFile };
    this.isRetried = !!storedFile;
    this.kind = fileKind(content);
    if (this.kind === 'image') this.show(content);
  }

  get file(): File {
    return this.content;
  }

  /** The server's record of the stored file. */
  get answer(): StoredFile | undefined {
    return this.stored?.ok ? this.stored.value : undefined;
  }

  /**
   * Converts a video or a recording to a format that plays everywhere. If that fails, shows an error and returns false.
   */
  convert(): Promise<boolean> {
    const { converter } = this.services;
    return (this.preparing = this.prepare(async (options) => {
      if (this.kind === 'audio') return converter.convertSound(this.content, options);
      const { video, thumbnail } = await converter.convert(this.content, options);
      this.show(thumbnail);
      return video;
    }));
  }

  /** Removes metadata, such as the place, from a video. If that fails, shows an error and returns false. */
  clean(): Promise<boolean> {
    return (this.preparing = this.prepare((options) => this.services.converter.clean(this.content, options)));
  }

  /** Sends the file when its conversion has ended. Can be called again after a failure. */
  async send({
    path,
    name,
    failure = 'Erro ao salvar',
    patient,
    isPart,
  }: Sending): Promise<Outcome<StoredFile>> {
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
        // No page displays the file before a record refers to it, so no page has to be refreshed.
        const api = isPart ? this.services.api : this.services.api.withoutRefresh;
        return api.upload<StoredFile>(path, form);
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
      const lastEvent = await this.services.work.during(lastValueFrom(sending));
      if (lastEvent.type !== HttpEventType.Response) throw new Error('The upload was cancelled');
      if (!isPart && !namesFile(lastEvent.body)) throw new Error('The server names no file');
      this.step.set('stored');
      if (this.told) this.services.messages.withdraw(this.told);
      return (this.stored = { ok: true, value: lastEvent.body as StoredFile });
    } catch (error) {
      this.done.set(0);
      if (this.isCancelled) return { ok: false, error };
      this.step.set('failed');
      this.told = errorMessageOr(failure, 'O arquivo é grande demais')(error);
      void this.services.messages.presentToast(this.told, 'danger');
      return { ok: false, error };
    }
  }

  /** Called while the server can't be reached. The caller tries again by itself. */
  markWaiting(): void {
    this.done.set(0);
    this.step.set('waiting');
  }

  /** Called before another attempt. */
  markReady(): void {
    if (this.canRetry()) this.step.set('ready');
  }

  /** Called before the next step, which can't be cancelled any more. */
  markFinal(): void {
    this.step.set('final');
  }

  /** Called if the server may have completed the next step. Only the user can check that. */
  markDoubtful(): void {
    this.step.set('doubtful');
  }

  /** Offers the user another attempt. */
  markFailed(): void {
    if (!this.canRetry()) this.step.set('failed');
  }

  /** Stops the conversion or the upload, and frees the memory of the preview. */
  cancel(): void {
    if (this.step() !== 'stored') this.step.set('cancelled');
    this.ending.abort();
    URL.revokeObjectURL(this.picture() ?? '');
  }

  /** Called when the page closes. A file that is being sent still arrives. Any other upload is cancelled. */
  release(): void {
    if (this.step() === 'sending' || this.step() === 'waiting') URL.revokeObjectURL(this.picture() ?? '');
    else this.cancel();
  }

  private get isCancelled(): boolean {
    return this.ending.signal.aborted;
  }

  private async prepare(convert: (options: ConversionOptions) => Promise<File>): Promise<boolean> {
    this.step.set('converting');
    try {
      this.content = await convert({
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

/** Creates uploads to the server's storage. */
@Service()
export class Uploader {
  private readonly services = {
    api: inject(Api),
    messages: inject(Messages),
    converter: inject(VideoConverter),
    work: inject(AtWork),
  };

  /** Creates an upload, which starts with `send`. `storedFile` is the server's record of a file that is already stored. */
  prepare<StoredFile = FileTO>(file: File, storedFile?: StoredFile): Upload<StoredFile> {
    return new Upload(this.services, file, storedFile);
  }
}

/**
 * Uploads several files. Each one stays in the list until it is stored or the user cancels it. At most `free` uploads
 * run at the same time, and the others wait for their turn.
 */
export class UploadList<StoredFile = FileTO> {
  private readonly uploads = signal<readonly Upload<StoredFile>[]>([]);
  /** The uploads that are running or waiting for their turn. */
  private readonly tried = new Set<Upload<StoredFile>>();
  private readonly queue: (() => void)[] = [];

  readonly all = this.uploads.asReadonly();
  readonly isRunning = computed(() => this.uploads().some((upload) => upload.isRunning()));

  /**
   * `store` sends the file and completes the next step, such as adding the file to a record. If it returns false, the
   * user can try again.
   */
  constructor(
    private readonly store: (upload: Upload<StoredFile>) => Promise<boolean>,
    private free = Infinity,
  ) {}

  async add(upload: Upload<StoredFile> | undefined): Promise<void> {
    if (!upload) return;
    this.uploads.update((uploads) => [...uploads, upload]);
    await this.retry(upload);
  }

  async retry(upload: Upload<StoredFile>): Promise<void> {
    if (this.tried.has(upload)) return;
    this.tried.add(upload);
    upload.isRetried ||= upload.stage() === 'failed';
    upload.markReady();
    if (this.free) this.free--;
    else await new Promise<void>((resolve) => this.queue.push(resolve));
    const isDone = upload.stage() === 'cancelled' || (await this.store(upload));
    const startNext = this.queue.shift();
    if (startNext) startNext();
    else this.free++;
    this.tried.delete(upload);
    if (isDone || upload.stage() === 'unreadable') this.remove(upload);
    else upload.markFailed();
  }

  release(): void {
    for (const upload of this.uploads()) upload.release();
  }

  remove(upload: Upload<StoredFile>): void {
    upload.cancel();
    this.uploads.update((uploads) => uploads.filter((other) => other !== upload));
  }
}
