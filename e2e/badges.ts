import { rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import QRCode from 'qrcode';
import type { Sandbox } from '../sandbox/server.ts';
import { findChromium } from '../scripts/chromium.ts';

/** A fake camera that shows badges to the app. The browser plays a video file whenever the app opens the camera. */
export class BadgeCamera {
  private readonly filmPath: string;

  constructor(name: string) {
    this.filmPath = join(tmpdir(), `${name}-${process.pid}.y4m`);
  }

  get launchOptions() {
    return {
      executablePath: findChromium(),
      args: [
        '--use-fake-device-for-media-stream',
        '--use-fake-ui-for-media-stream',
        `--use-file-for-fake-video-capture=${this.filmPath}`,
      ],
    };
  }

  /**
   * Creates the video: one QR code after another, with a pause in seconds after each. The browser repeats the video.
   */
  showCodes(texts: readonly string[], pause = 2): void {
    const [width, height, rate] = [640, 480, 5];
    const picture = (text?: string) => {
      const frame = Buffer.alloc((width * height * 3) / 2, 128).fill(210, 0, width * height);
      if (text === undefined) return frame;
      const { data, size } = QRCode.create(text).modules;
      const scale = Math.floor(height / (size + 8));
      const margin = Math.floor((height - size * scale) / 2);
      for (let y = 0; y < size * scale; y++)
        for (let x = 0; x < size * scale; x++)
          if (data[Math.floor(y / scale) * size + Math.floor(x / scale)])
            frame[(y + margin) * width + x + margin] = 20;
      return frame;
    };
    const frames = texts.flatMap((text) => [
      ...Array<Buffer>(rate * 2).fill(picture(text)),
      ...Array<Buffer>(rate * pause).fill(picture()),
    ]);
    writeFileSync(
      this.filmPath,
      Buffer.concat([
        Buffer.from(`YUV4MPEG2 W${width} H${height} F${rate}:1 Ip A1:1 C420jpeg\n`),
        ...frames.flatMap((frame) => [Buffer.from('FRAME\n'), frame]),
      ]),
    );
  }

  removeFilm(): void {
    rmSync(this.filmPath, { force: true });
  }
}

export const createBadgeCode = ({ company }: Sandbox, username: string) => {
  const { id, name, company: employer, photoS3 } = company.toUserTO(company.getPersonByUsername(username));
  return JSON.stringify({ id, name, email: `${username}@serraclara.example`, company: employer, photoS3 });
};
