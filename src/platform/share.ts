import { Service } from '@angular/core';
import { Capacitor } from '@capacitor/core';
import type { ShareOptions } from '@capacitor/share';

export interface Shared {
  title?: string;
  text?: string;
  /** A link to pass on. */
  url?: string;
  /** A file to pass on, with its name. */
  file?: { content: Blob; name: string };
}

type Outcome = 'shared' | 'copied' | 'saved' | 'cancelled';

/** A user who changes their mind is no failure. */
const outcome = (sharing: Promise<unknown>): Promise<Outcome> =>
  sharing.then(
    () => 'shared',
    (error: unknown) => {
      if (error instanceof Error && (error.name === 'AbortError' || /cancel/i.test(error.message)))
        return 'cancelled';
      throw error;
    },
  );

/** Documents bear their ending in their name already. */
const withEnding = (name: string, ending: string) => (/\.\w{2,5}$/.test(name) ? name : name + ending);

/** Without accents and the like: not every part of a phone reads a file's address alike. */
const plain = (name: string) =>
  name
    .normalize('NFD')
    .replace(/\p{M}/gu, '')
    .replace(/[^\w.-]+/g, '-')
    .slice(-80);

/** The device's share sheet. A browser without one copies the link or saves the file. */
@Service()
export class ShareSheet {
  /** Passes on a stored file; its address gets no token, since it may lie on another host. */
  async shareFile(address: string, title?: string, content?: Blob): Promise<Outcome> {
    if (Capacitor.isNativePlatform() && !content)
      return this.present({ title, files: [await this.download(address, title)] });
    const bytes = content ?? (await (await fetch(address)).blob());
    const [kind, subtype] = bytes.type.split('/');
    const name = title || (kind === 'video' ? 'video' : 'foto');
    return this.share({
      title,
      file: { content: bytes, name: withEnding(name, `.${subtype?.split('+')[0] ?? 'jpg'}`) },
    });
  }

  /** Answers what was done. */
  async share({ file, ...what }: Shared): Promise<Outcome> {
    if (Capacitor.isNativePlatform())
      return this.present({ ...what, files: file && [await this.write(file.content, file.name)] });
    const data: ShareData = {
      ...what,
      files: file && [new File([file.content], file.name, { type: file.content.type })],
    };
    if ('share' in navigator && navigator.canShare(data)) return outcome(navigator.share(data));
    if (!file) {
      await navigator.clipboard.writeText(what.url ?? what.text ?? '');
      return 'copied';
    }
    const link = document.createElement('a');
    link.href = URL.createObjectURL(file.content);
    link.download = file.name;
    link.click();
    setTimeout(() => URL.revokeObjectURL(link.href), 60_000);
    return 'saved';
  }

  /** A phone's own sheet, which takes files by address only. */
  private async present(what: ShareOptions): Promise<Outcome> {
    const { Share } = await import('@capacitor/share');
    return outcome(Share.share(what));
  }

  private async write(content: Blob, name: string): Promise<string> {
    const [{ Directory, Filesystem }, { blobToBase64 }] = await Promise.all([
      import('@capacitor/filesystem'),
      import('../records/bytes'),
    ]);
    const { uri } = await Filesystem.writeFile({
      path: plain(name),
      data: await blobToBase64(content),
      directory: Directory.Cache,
    });
    return uri;
  }

  /** The phone fetches the file itself: a video is too large for the way through the web view. */
  private async download(address: string, title?: string): Promise<string> {
    const [{ Directory, Filesystem }, { FileTransfer }] = await Promise.all([
      import('@capacitor/filesystem'),
      import('@capacitor/file-transfer'),
    ]);
    const url = new URL(address, location.href);
    const ending = /\.\w{2,5}$/.exec(url.pathname)?.[0] ?? '.jpg';
    const name = title || (ending === '.mp4' ? 'video' : 'foto');
    const { uri } = await Filesystem.getUri({
      path: plain(withEnding(name, ending)),
      directory: Directory.Cache,
    });
    await FileTransfer.downloadFile({ url: url.href, path: uri });
    return uri;
  }
}
