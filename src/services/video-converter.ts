import { Service } from '@angular/core';
import { canvasFile } from '../shared/canvas-file';

export interface ConvertedVideo {
  video: File;
  /** A picture from its first second. */
  thumbnail: Blob;
}

interface ConversionOptions {
  /** 0 to 100. */
  progress?: (percentage: number) => void;
  /** Ends the work; the promise then rejects. */
  signal?: AbortSignal;
}

const HEIGHT = 480;
const VIDEO_BITRATE = 1_000_000;
const AUDIO = { numberOfChannels: 2, sampleRate: 44_100 };
const AUDIO_BITRATE = 128_000;
const THUMBNAIL_SECOND = 1;
const THUMBNAIL_QUALITY = 50;

/** Makes any video that the device can read a small MP4 that plays everywhere, before it is uploaded. */
@Service()
export class VideoConverter {
  async convert(video: Blob, { progress, signal }: ConversionOptions = {}): Promise<ConvertedVideo> {
    const media = await import('mediabunny');
    // iPhones before iOS 26 can't decode sound; theirs is AAC already, and then stays as it is.
    const canDecodeAudio = 'AudioDecoder' in window;
    if (canDecodeAudio && !(await media.canEncodeAudio('aac', AUDIO))) {
      (await import('@mediabunny/aac-encoder')).registerAacEncoder();
    }
    signal?.throwIfAborted();

    const input = new media.Input({ source: new media.BlobSource(video), formats: media.ALL_FORMATS });
    const target = new media.BufferTarget();
    try {
      const conversion = await media.Conversion.init({
        input,
        output: new media.Output({ format: new media.Mp4OutputFormat({ fastStart: 'in-memory' }), target }),
        tracks: 'primary',
        video: {
          codec: 'avc',
          height: HEIGHT,
          quality: new media.Quality({ bitrate: VIDEO_BITRATE }),
          // Not every player turns a picture that is stored on its side.
          allowTransformationMetadata: false,
        },
        audio: canDecodeAudio
          ? { codec: 'aac', ...AUDIO, quality: new media.Quality({ bitrate: AUDIO_BITRATE }) }
          : { codec: 'aac' },
        showWarnings: false,
      });
      // Better told than sent without its picture or its sound.
      const [lost] = conversion.discardedTracks;
      if (lost) throw new Error(`The ${lost.track.type} can't be converted: ${lost.reason}`);
      if (!conversion.utilizedTracks.some((track) => track.isVideoTrack()))
        throw new Error('There is no video');

      conversion.onProgress = (share) => progress?.(Math.round(share * 100));
      signal?.addEventListener('abort', () => void conversion.cancel(), { once: true });
      signal?.throwIfAborted();
      await conversion.execute();
    } finally {
      input.dispose();
    }
    if (!target.buffer) throw new Error('The conversion gave nothing');
    const converted = new File([target.buffer], 'video.mp4', { type: 'video/mp4' });
    return { video: converted, thumbnail: await this.thumbnail(converted, media) };
  }

  private async thumbnail(video: File, media: typeof import('mediabunny')): Promise<Blob> {
    const input = new media.Input({ source: new media.BlobSource(video), formats: [media.MP4] });
    try {
      const track = await input.getPrimaryVideoTrack();
      const frame = track && (await new media.CanvasSink(track).getCanvas(THUMBNAIL_SECOND));
      if (!frame) throw new Error('The video has no first second');
      return await canvasFile(frame.canvas, 'sample.jpg', 'image/jpeg', THUMBNAIL_QUALITY);
    } finally {
      input.dispose();
    }
  }
}
