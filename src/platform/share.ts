import { Service } from '@angular/core';
import { Capacitor } from '@capacitor/core';

export interface Shared {
  title?: string;
  text?: string;
  /** A link to pass on. */
  url?: string;
  /** A file to pass on, with its name. */
  file?: { content: Blob; name: string };
}

type Outcome = 'shared' | 'copied' | 'saved' | 'cancelled';

/** The device's share sheet. A browser without one copies the link or saves the file. */
@Service()
export class ShareSheet {
  /** Passes on a stored file; its address gets no token, since it may lie on another host. */
  async shareFile(address: string, title?: string, content?: Blob): Promise<Outcome> {
    const bytes = content ?? (await (await fetch(address)).blob());
    const [kind, subtype] = bytes.type.split('/');
    const name = title || (kind === 'video' ? 'video' : 'foto');
    return this.share({
      title,
      file: { content: bytes, name: `${name}.${subtype?.split('+')[0] ?? 'jpg'}` },
    });
  }

  /** Answers what was done; a user who changes their mind is no failure. */
  async share({ file, ...what }: Shared): Promise<Outcome> {
    try {
      if (Capacitor.isNativePlatform()) {
        const { Share } = await import('@capacitor/share');
        await Share.share({ ...what, files: file && [await this.cache(file.content, file.name)] });
        return 'shared';
      }
      const data: ShareData = {
        ...what,
        files: file && [new File([file.content], file.name, { type: file.content.type })],
      };
      if ('share' in navigator && navigator.canShare(data)) {
        await navigator.share(data);
        return 'shared';
      }
    } catch (error) {
      if (error instanceof Error && (error.name === 'AbortError' || /cancel/i.test(error.message)))
        return 'cancelled';
      throw error;
    }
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

  /** The sheet takes files by address only. */
  private async cache(content: Blob, name: string): Promise<string> {
    const [{ Directory, Filesystem }, { blobToBase64 }] = await Promise.all([
      import('@capacitor/filesystem'),
      import('../shared/bytes'),
    ]);
    const { uri } = await Filesystem.writeFile({
      path: name,
      data: await blobToBase64(content),
      directory: Directory.Cache,
    });
    return uri;
  }
}
