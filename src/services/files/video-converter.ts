import { inject, Service } from '@angular/core';
import { ActiveWork } from '../active-work';
import { importModuleWithRetry } from '../import-with-retry';
import { convertCanvasToPictureFile } from './canvas-file';
import { overwriteVideoMetadata } from './video-metadata';

interface ConvertedVideo {
  video: File;
  /** A frame from the first second. */
  thumbnail: Blob;
}

export interface ConversionOptions {
  /** Called with the progress of the conversion, 0 to 100. */
  onProgress: (percentage: number) => void;
  /** Cancels the conversion. Its promise then rejects. */
  signal: AbortSignal;
}

const CONVERTED_VIDEO_HEIGHT_PX = 480;
const CONVERTED_VIDEO_BITS_PER_SECOND = 1_000_000;
const CONVERTED_AUDIO_FORMAT = { numberOfChannels: 2, sampleRate: 44_100 };
const CONVERTED_AUDIO_BITS_PER_SECOND = 128_000;
const THUMBNAIL_FRAME_TIME_SECONDS = 1;
const THUMBNAIL_JPEG_QUALITY_PERCENT = 50;

type MediaLibrary = typeof import('mediabunny');
type TrackOptions = Pick<Parameters<MediaLibrary['Conversion']['init']>[0], 'audio' | 'video'>;

/** Converts recordings before their upload, so that they are small and play everywhere. */
@Service()
export class VideoConverter {
  private readonly work = inject(ActiveWork);

  /** Converts a video of any format that the device can play to MP4. */
  async convertVideoAndCreateThumbnail(video: Blob, options: ConversionOptions): Promise<ConvertedVideo> {
    const media = await importModuleWithRetry(() => import('mediabunny'));
    const content = await this.convertToMp4(media, video, options, {
      video: {
        codec: 'avc',
        height: CONVERTED_VIDEO_HEIGHT_PX,
        quality: new media.Quality({ bitrate: CONVERTED_VIDEO_BITS_PER_SECOND }),
        // Rotates the frames themselves, because not every player follows a rotation flag.
        allowTransformationMetadata: false,
      },
    });
    const converted = new File([content], 'video.mp4', { type: 'video/mp4' });
    return { video: converted, thumbnail: await this.createThumbnail(converted, media) };
  }

  /**
   * Copies the video into an MP4 without metadata such as the place and the phone's owner. The frames stay unchanged.
   */
  async removeVideoMetadata(video: Blob, options: ConversionOptions): Promise<File> {
    const media = await importModuleWithRetry(() => import('mediabunny'));
    const content = await this.convertToMp4(media, video, options);
    await this.clearMetadataBetweenFrames(content, media);
    return new File([content], 'video.mp4', { type: 'video/mp4' });
  }

  /** Converts a sound recording to an MP4 without a video track. */
  async convertSoundRecording(sound: File, options: ConversionOptions): Promise<File> {
    if (sound.type.startsWith('audio/mp4')) return sound;
    const content = await this.convertToMp4(
      await importModuleWithRetry(() => import('mediabunny')),
      sound,
      options,
      {
        video: { discard: true },
      },
    );
    return new File([content], 'audio.m4a', { type: 'audio/mp4' });
  }

  private async convertToMp4(
    media: MediaLibrary,
    source: Blob,
    { onProgress, signal }: ConversionOptions,
    tracks: TrackOptions = {},
  ): Promise<ArrayBuffer> {
    // iPhones before iOS 26 can't convert sound. Their recordings already have the right format (AAC), so the sound is
    // copied.
    const canDecodeAudio = 'AudioDecoder' in window;
    if (canDecodeAudio && !(await media.canEncodeAudio('aac', CONVERTED_AUDIO_FORMAT))) {
      (await importModuleWithRetry(() => import('@mediabunny/aac-encoder'))).registerAacEncoder();
    }
    signal.throwIfAborted();

    const input = new media.Input({ source: new media.BlobSource(source), formats: media.ALL_FORMATS });
    const target = new media.BufferTarget();
    try {
      // Removes the names of the tracks, which the conversion would copy.
      for (const track of await input.getTracks()) track.getName = () => Promise.resolve(null);
      const conversion = await media.Conversion.init({
        input,
        output: new media.Output({ format: new media.Mp4OutputFormat({ fastStart: 'in-memory' }), target }),
        tracks: 'primary',
        tags: {},
        audio: canDecodeAudio
          ? {
              codec: 'aac',
              ...CONVERTED_AUDIO_FORMAT,
              quality: new media.Quality({ bitrate: CONVERTED_AUDIO_BITS_PER_SECOND }),
            }
          : { codec: 'aac' },
        ...tracks,
        showWarnings: false,
      });
      // An error is better than a video that has lost its picture or its sound.
      const lostTrack = conversion.discardedTracks.find(({ reason }) => reason !== 'discarded_by_user');
      if (lostTrack) throw new Error(`The ${lostTrack.track.type} can't be converted: ${lostTrack.reason}`);
      const isSound = typeof tracks.video === 'object' && 'discard' in tracks.video;
      if (!conversion.utilizedTracks.some((track) => (isSound ? track.isAudioTrack() : track.isVideoTrack())))
        throw new Error(`There is no ${isSound ? 'sound' : 'video'}`);

      conversion.onProgress = (fraction) => onProgress(Math.round(fraction * 100));
      signal.addEventListener('abort', () => void conversion.cancel(), { once: true });
      signal.throwIfAborted();
      await this.work.countAsRunningUntilDone(conversion.execute());
    } finally {
      input.dispose();
    }
    if (!target.buffer) throw new Error('The conversion gave nothing');
    return target.buffer;
  }

  /** Clears the metadata that cameras write between the frames. */
  private async clearMetadataBetweenFrames(video: ArrayBuffer, media: MediaLibrary): Promise<void> {
    const input = new media.Input({ source: new media.BufferSource(video), formats: [media.MP4] });
    try {
      const track = await input.getPrimaryVideoTrack();
      const codec = await track?.getCodec();
      if (!track || (codec !== 'avc' && codec !== 'hevc')) return;
      const { description } = (await track.getDecoderConfig()) ?? {};
      if (!ArrayBuffer.isView(description)) throw new Error('The video does not say how it is written');
      const { buffer, byteOffset } = description;
      const lengthBytes = (new DataView(buffer, byteOffset).getUint8(codec === 'avc' ? 4 : 21) & 3) + 1;
      for await (const { data } of new media.EncodedPacketSink(track).packets()) {
        // `data` must be a part of the video itself. If it was a copy, the metadata would stay in the video.
        if (data.buffer !== video) throw new Error('The notes would stay in the video');
        overwriteVideoMetadata(data, codec, lengthBytes);
      }
    } finally {
      input.dispose();
    }
  }

  private async createThumbnail(video: File, media: MediaLibrary): Promise<Blob> {
    const input = new media.Input({ source: new media.BlobSource(video), formats: [media.MP4] });
    try {
      const track = await input.getPrimaryVideoTrack();
      const frame = track && (await new media.CanvasSink(track).getCanvas(THUMBNAIL_FRAME_TIME_SECONDS));
      if (!frame) throw new Error('The video has no first second');
      return await convertCanvasToPictureFile(
        frame.canvas,
        'sample.jpg',
        'image/jpeg',
        THUMBNAIL_JPEG_QUALITY_PERCENT,
      );
    } finally {
      input.dispose();
    }
  }
}
