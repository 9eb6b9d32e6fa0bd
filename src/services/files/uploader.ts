import { HttpEventType } from '@angular/common/http';
import { computed, inject, Service, signal } from '@angular/core';
import { defer, fromEvent, identity, lastValueFrom, takeUntil, tap } from 'rxjs';
import { getFileKind } from '../../records/file-kind';
import type { FileTO } from '../../records/records';
import { ActiveWork } from '../active-work';
import type { Outcome } from '../overlays/busy';
import { Messages } from '../overlays/messages';
import { Api } from '../server/api';
import { retryUntilServerIsReached, STALLED_REQUEST_TIMEOUT_MS } from '../server/request-retries';
import { errorMessageOr } from '../server/server-errors';
import { type ConversionOptions, VideoConverter } from './video-converter';

/** The file names that the server's storage expects. Documents keep their own names. */
const storageFileNames = {
  image: 'default_user.jpg',
  video: 'video.mp4',
  audio: 'audio.mp3',
  document: undefined,
};

/** All uploaded pictures have the same name on the server, so pages should not display this name. */
export const isGenericNameForPictures = (fileName?: string): boolean => fileName === storageFileNames.image;

/** How long the server may take to process a file: ten seconds for each megabyte. */
const MAX_SERVER_PROCESSING_MS_PER_BYTE = 0.01;

type UploadStage =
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

export interface UploadOptions {
  /** The path of the server call that stores the file. */
  path: string;
  /** The name of the file, if the server expects a certain name. */
  name?: string;
  /** The error message if the upload fails. */
  failure?: string;
  /**
   * If true, the upload waits while the server can't be reached, and is then tried again. If false, the upload fails.
   */
  waitsForConnection?: boolean;
  /** True if the server call also adds the file to a record. The response then does not describe the file. */
  isPartOfRecord?: boolean;
}

/**
 * Returns whether the response describes a stored file. Any other response may come from a proxy instead of the server.
 */
const isFileRecord = (response: unknown): boolean => {
  const { id, name, url, secureS3Url } = (response ?? {}) as FileTO;
  return !!(id ?? name ?? url ?? secureS3Url);
};

const RUNNING_STAGES: readonly UploadStage[] = ['converting', 'sending', 'waiting'];

/**
 * Uploads one file to the server, and shows the progress and errors to the user. A second step can follow, such as
 * adding the file to an album. `stage` is
 * - "ready" before the file is sent,
 * - "converting" while a video or a recording is converted, and "unreadable" if the conversion fails,
 * - "sending", or "waiting" while the server can't be reached,
 * - "stored" when the server has the file,
 * - "final" when the second step can't be cancelled any more,
 * - "failed" if the user can try again,
 * - "doubtful" if the second step may have succeeded although the server's response was lost,
 * - "cancelled" when the upload has been cancelled or removed from its list.
 *
 * A stored file is never sent again. If only the second step has failed, `send` returns the stored file at once.
 */
export class Upload<StoredFile = FileTO> {
  private readonly currentUploadStage = signal<UploadStage>('ready');
  private readonly progressPercentage = signal(0);
  private readonly previewPictureAddress = signal<string | undefined>(undefined);
  private readonly abortController = new AbortController();
  /** Emits when the upload has been cancelled or removed from its list. */
  readonly cancelled = fromEvent(this.abortController.signal, 'abort');
  private storedOutcome?: Outcome<StoredFile>;
  /** The displayed error, which disappears when the next attempt succeeds. */
  private displayedError?: string;
  private conversion: Promise<boolean> = Promise.resolve(true);

  /** True from the second attempt on. The first attempt may have succeeded although the server's response was lost. */
  isRetried: boolean;
  readonly stage = this.currentUploadStage.asReadonly();
  /** Progress of the conversion or of the upload, 0 to 100. */
  readonly percentage = this.progressPercentage.asReadonly();
  readonly isRunning = computed(() => RUNNING_STAGES.includes(this.currentUploadStage()));
  readonly canUserRetry = computed(
    () => this.currentUploadStage() === 'failed' || this.currentUploadStage() === 'doubtful',
  );
  /** The address of the picture, or of a converted video's poster image. */
  readonly preview = this.previewPictureAddress.asReadonly();
  readonly kind;

  constructor(
    private readonly services: { api: Api; messages: Messages; converter: VideoConverter; work: ActiveWork },
    private content: File,
    storedFile?: StoredFile,
  ) {
    if (storedFile) this.storedOutcome = { ok: true, value: storedFile };
    this.isRetried = !!storedFile;
    this.kind = getFileKind(content);
    if (this.kind === 'image') this.showPreviewPicture(content);
  }

  get file(): File {
    return this.content;
  }

  /** The server's record of the stored file. */
  get storedFile(): StoredFile | undefined {
    return this.storedOutcome?.ok ? this.storedOutcome.value : undefined;
  }

  /**
   * Converts a video or a recording to a format that plays everywhere. If the conversion fails, shows an error and
   * returns false.
   */
  convertToPlayableFormat(): Promise<boolean> {
    const { converter } = this.services;
    return (this.conversion = this.replaceFileByConvertedFile(async (options) => {
      if (this.kind === 'audio') return converter.convertSoundRecording(this.content, options);
      const { video, thumbnail } = await converter.convertVideoAndCreateThumbnail(this.content, options);
      this.showPreviewPicture(thumbnail);
      return video;
    }));
  }

  /**
   * Removes metadata, such as the place, from a video. If the video can't be read, shows an error and returns false.
   */
  removeVideoMetadata(): Promise<boolean> {
    return (this.conversion = this.replaceFileByConvertedFile((options) =>
      this.services.converter.removeVideoMetadata(this.content, options),
    ));
  }

  /** Sends the file as soon as its conversion has ended. Can be called again after a failure. */
  async send({
    path,
    name,
    failure = 'Erro ao salvar',
    waitsForConnection,
    isPartOfRecord,
  }: UploadOptions): Promise<Outcome<StoredFile>> {
    if (this.storedOutcome) {
      this.currentUploadStage.set('stored');
      return this.storedOutcome;
    }
    if (!(await this.conversion) || this.isCancelled)
      return { ok: false, error: new Error('There is nothing to send') };
    const form = new FormData();
    form.append('file', this.content, name ?? storageFileNames[this.kind] ?? this.content.name);
    try {
      const sending = defer(() => {
        this.progressPercentage.set(0);
        this.currentUploadStage.set('sending');
        // Refreshes the visible pages only if the upload also adds the file to a record. Other files are not displayed
        // on any page yet.
        const api = isPartOfRecord ? this.services.api : this.services.api.withoutRefresh;
        return api.upload<StoredFile>(path, form);
      }).pipe(
        waitsForConnection
          ? retryUntilServerIsReached(
              () => this.markUploadAsWaitingForServer(),
              STALLED_REQUEST_TIMEOUT_MS + this.content.size * MAX_SERVER_PROCESSING_MS_PER_BYTE,
            )
          : identity,
        tap((event) => {
          if (event.type === HttpEventType.UploadProgress && event.total)
            this.progressPercentage.set(Math.round((100 * event.loaded) / event.total));
        }),
        takeUntil(this.cancelled),
      );
      const lastEvent = await this.services.work.countAsRunningUntilDone(lastValueFrom(sending));
      if (lastEvent.type !== HttpEventType.Response) throw new Error('The upload was cancelled');
      if (!isPartOfRecord && !isFileRecord(lastEvent.body)) throw new Error('The server names no file');
      this.currentUploadStage.set('stored');
      if (this.displayedError) this.services.messages.closeOutdatedToast(this.displayedError);
      return (this.storedOutcome = { ok: true, value: lastEvent.body as StoredFile });
    } catch (error) {
      this.progressPercentage.set(0);
      if (this.isCancelled) return { ok: false, error };
      this.currentUploadStage.set('failed');
      this.displayedError = errorMessageOr(failure, 'O arquivo é grande demais')(error);
      void this.services.messages.presentToast(this.displayedError, 'danger');
      return { ok: false, error };
    }
  }

  /** Called when the server can't be reached, before the next automatic attempt. */
  markUploadAsWaitingForServer(): void {
    this.progressPercentage.set(0);
    this.currentUploadStage.set('waiting');
  }

  /** Called before the upload is tried again. */
  markUploadAsReadyToSend(): void {
    if (this.canUserRetry()) this.currentUploadStage.set('ready');
  }

  /** Called before the file is added to a record. After this call, the user can't cancel the upload. */
  markUploadAsNotCancellable(): void {
    this.currentUploadStage.set('final');
  }

  /**
   * Called if the response was lost while the file was being added to a record. The user has to check whether the
   * record has the file.
   */
  markUploadAsPossiblyCompleted(): void {
    this.currentUploadStage.set('doubtful');
  }

  /** Offers the user another attempt. */
  markUploadAsFailed(): void {
    if (!this.canUserRetry()) this.currentUploadStage.set('failed');
  }

  /** Stops the conversion or the upload, and frees the memory of the preview. */
  cancel(): void {
    if (this.currentUploadStage() !== 'stored') this.currentUploadStage.set('cancelled');
    this.abortController.abort();
    URL.revokeObjectURL(this.previewPictureAddress() ?? '');
  }

  /** Call this method when the page closes. An upload that has started continues. All others are cancelled. */
  cancelUploadUnlessSending(): void {
    if (this.currentUploadStage() === 'sending' || this.currentUploadStage() === 'waiting')
      URL.revokeObjectURL(this.previewPictureAddress() ?? '');
    else this.cancel();
  }

  private get isCancelled(): boolean {
    return this.abortController.signal.aborted;
  }

  private async replaceFileByConvertedFile(
    convertFile: (options: ConversionOptions) => Promise<File>,
  ): Promise<boolean> {
    this.currentUploadStage.set('converting');
    try {
      this.content = await convertFile({
        onProgress: (percentage) => this.progressPercentage.set(percentage),
        signal: this.abortController.signal,
      });
      if (this.isCancelled) return false;
      this.progressPercentage.set(100);
      this.currentUploadStage.set('ready');
      return true;
    } catch (error) {
      if (this.isCancelled) return false;
      console.error(error);
      this.currentUploadStage.set('unreadable');
      void this.services.messages.presentToast('Transcode Error', 'danger');
      return false;
    }
  }

  private showPreviewPicture(picture: Blob): void {
    if (!this.isCancelled) this.previewPictureAddress.set(URL.createObjectURL(picture));
  }
}

/** Creates uploads to the server's storage. */
@Service()
export class Uploader {
  private readonly services = {
    api: inject(Api),
    messages: inject(Messages),
    converter: inject(VideoConverter),
    work: inject(ActiveWork),
  };

  /**
   * Creates an upload, which starts when `send` is called. If the file is already stored, `storedFile` is its record.
   */
  createUpload<StoredFile = FileTO>(file: File, storedFile?: StoredFile): Upload<StoredFile> {
    return new Upload(this.services, file, storedFile);
  }
}

/**
 * Uploads several files. Each file stays in the list until it is stored or the user cancels it. `freeSlots` is the
 * number of uploads that can run at the same time.
 */
export class UploadList<StoredFile = FileTO> {
  private readonly uploads = signal<readonly Upload<StoredFile>[]>([]);
  /** The uploads that are running or waiting for their turn. */
  private readonly activeUploads = new Set<Upload<StoredFile>>();
  private readonly waitingTurns: (() => void)[] = [];

  readonly all = this.uploads.asReadonly();
  readonly isAnyUploadRunning = computed(() => this.uploads().some((upload) => upload.isRunning()));

  /**
   * `uploadAndComplete` sends the file and then uses it, for example adds it to an album. If it returns false, the user
   * can try again.
   */
  constructor(
    private readonly uploadAndComplete: (upload: Upload<StoredFile>) => Promise<boolean>,
    private freeSlots = Infinity,
  ) {}

  async addAndStartUpload(upload: Upload<StoredFile> | undefined): Promise<void> {
    if (!upload) return;
    this.uploads.update((uploads) => [...uploads, upload]);
    await this.startOrRetryUpload(upload);
  }

  async startOrRetryUpload(upload: Upload<StoredFile>): Promise<void> {
    if (this.activeUploads.has(upload)) return;
    this.activeUploads.add(upload);
    upload.isRetried ||= upload.stage() === 'failed';
    upload.markUploadAsReadyToSend();
    if (this.freeSlots) this.freeSlots--;
    else await new Promise<void>((resolve) => this.waitingTurns.push(resolve));
    const isDone = upload.stage() === 'cancelled' || (await this.uploadAndComplete(upload));
    const startNext = this.waitingTurns.shift();
    if (startNext) startNext();
    else this.freeSlots++;
    this.activeUploads.delete(upload);
    if (isDone || upload.stage() === 'unreadable') this.cancelAndRemoveUpload(upload);
    else upload.markUploadAsFailed();
  }

  cancelUploadsUnlessSending(): void {
    for (const upload of this.uploads()) upload.cancelUploadUnlessSending();
  }

  cancelAndRemoveUpload(upload: Upload<StoredFile>): void {
    upload.cancel();
    this.uploads.update((uploads) => uploads.filter((other) => other !== upload));
  }
}
