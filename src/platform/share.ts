import { Service } from '@angular/core';
import { Capacitor } from '@capacitor/core';
import type { ShareOptions } from '@capacitor/share';
import { fileKind } from '../records/file-kind';

interface Shared {
  title?: string;
  text?: string;
  /** A link to pass on. */
  url?: string;
  file?: SharedFile;
}

/** A file to pass on; its name gets the ending of its type. */
interface SharedFile {
  content: Blob;
  name: string;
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

/** The ending that belongs to a media type; nothing for types that don't tell. */
function endingOf(type: string): string {
  if (type === 'video/quicktime') return '.mov';
  const [, told] = /^\w+\/(\w{2,4})(\+\w+)?(;|$)/.exec(type) ?? [];
  return told ? `.${told}` : '';
}

const endingIn = (address: string): string =>
  /\.\w{2,5}$/.exec(new URL(address, location.href).pathname)?.[0].toLowerCase() ?? '';

/** "Holerite 12.2026" has no ending yet; "praia.jpg" has one, though its type says "jpeg". */
function withEnding(name: string, ending: string): string {
  const kind = fileKind({ name: `file${ending}` });
  const isNamed = kind !== 'document' && fileKind({ name }) === kind;
  return isNamed || name.toLowerCase().endsWith(ending) ? name : name + ending;
}

const nameOf = (title: string | undefined, ending: string): string =>
  withEnding(title || (fileKind({ name: `file${ending}` }) === 'video' ? 'video' : 'foto'), ending);

const asFile = ({ content, name }: SharedFile): File =>
  new File([content], withEnding(name, endingOf(content.type)), { type: content.type });

/** Without accents and the like: not every part of a phone reads a file's address alike. */
const plain = (name: string) =>
  name
    .normalize('NFD')
    .replace(/\p{M}/gu, '')
    .replace(/[^\w.-]+/g, '-')
    .slice(-80);

/** Where a phone's cache holds what other apps are given. */
const FOLDER = 'shared';

const device = () => import('@capacitor/filesystem');

/** The device's share sheet. A browser without one copies the link or saves the file. */
@Service()
export class ShareSheet {
  /** Passes on a stored file; its address gets no token, since it may lie on another host. */
  async shareFile(address: string, title?: string, content?: Blob): Promise<Outcome> {
    if (Capacitor.isNativePlatform() && !content)
      return this.present({ title, files: [await this.download(address, title)] });
    const bytes = content ?? (await this.fetch(address));
    const ending = endingOf(bytes.type) || endingIn(address);
    return this.share({ title, file: { content: bytes, name: nameOf(title, ending) } });
  }

  /** Answers what was done. */
  async share({ file, ...what }: Shared): Promise<Outcome> {
    const files = file && [asFile(file)];
    if (Capacitor.isNativePlatform())
      return this.present({ ...what, files: files && (await Promise.all(files.map(this.write))) });
    const data: ShareData = { ...what, files };
    if ('share' in navigator && navigator.canShare(data)) {
      try {
        return await outcome(navigator.share(data));
      } catch (error) {
        // Browsers refuse a sheet that comes long after the tap.
        if (!files || (error as Error).name !== 'NotAllowedError') throw error;
      }
    }
    if (file) return this.save(file);
    await navigator.clipboard.writeText(what.url ?? what.text ?? '');
    return 'copied';
  }

  /** Takes back what other apps were given: the next user of this phone must not find it. */
  async clear(): Promise<void> {
    if (!Capacitor.isNativePlatform()) return;
    const { Directory, Filesystem } = await device();
    // There is no folder before something is shared.
    await Filesystem.rmdir({ path: FOLDER, directory: Directory.Cache, recursive: true }).catch(
      () => undefined,
    );
  }

  /** Saves the file where the browser keeps its downloads. */
  save(shared: SharedFile): Outcome {
    const file = asFile(shared);
    const link = document.createElement('a');
    link.href = URL.createObjectURL(file);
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

  private async fetch(address: string): Promise<Blob> {
    const answer = await fetch(address);
    // What comes then is the storage's explanation, not the file.
    if (!answer.ok) throw new Error(`The storage answers ${answer.status}`);
    return answer.blob();
  }

  private readonly write = async (file: File): Promise<string> => {
    const [{ Directory, Filesystem }, { blobToBase64 }] = await Promise.all([
      device(),
      import('../records/bytes'),
    ]);
    const { uri } = await Filesystem.writeFile({
      path: `${FOLDER}/${plain(file.name)}`,
      data: await blobToBase64(file),
      directory: Directory.Cache,
      recursive: true,
    });
    return uri;
  };

  /** The phone fetches the file itself: a video is too large for the way through the web view. */
  private async download(address: string, title?: string): Promise<string> {
    const [{ Directory, Filesystem }, { FileTransfer }] = await Promise.all([
      device(),
      import('@capacitor/file-transfer'),
    ]);
    const directory = Directory.Cache;
    const url = new URL(address, location.href).href;
    const path = `${FOLDER}/${plain(nameOf(title, endingIn(url) || (title ? '' : '.jpg')))}`;
    // It fails where the folder is there already.
    await Filesystem.mkdir({ path: FOLDER, directory }).catch(() => undefined);
    const { uri } = await Filesystem.getUri({ path, directory });
    await FileTransfer.downloadFile({ url, path: uri });
    return uri;
  }
}
