import { Service } from '@angular/core';
import { Capacitor } from '@capacitor/core';
import type { ShareOptions } from '@capacitor/share';
import { getFileKind } from '../records/file-kind';

interface SharedContent {
  title?: string;
  text?: string;
  url?: string;
  file?: SharedFile;
}

/** A file to share. If its name has no extension, the extension for its type is added. */
interface SharedFile {
  content: Blob;
  name: string;
}

type ShareOutcome = 'shared' | 'copied' | 'saved' | 'cancelled';

/** Returns "cancelled" if the user closes the share sheet, which browsers and phones report as an error. */
const toShareOutcome = (sharing: Promise<unknown>): Promise<ShareOutcome> =>
  sharing.then(
    () => 'shared',
    (error: unknown) => {
      if (error instanceof Error && (error.name === 'AbortError' || /cancel/i.test(error.message)))
        return 'cancelled';
      throw error;
    },
  );

/** Returns the file extension for a media type, or an empty text if the type does not contain one. */
function getFileExtensionOfMediaType(mediaType: string): string {
  if (mediaType === 'video/quicktime') return '.mov';
  const [, subtype] = /^\w+\/(\w{2,4})(\+\w+)?(;|$)/.exec(mediaType) ?? [];
  return subtype ? `.${subtype}` : '';
}

const getFileExtensionOfAddress = (address: string): string =>
  /\.\w{2,5}$/.exec(new URL(address, location.href).pathname)?.[0].toLowerCase() ?? '';

/** Adds a missing extension: "Holerite 12.2026" becomes "Holerite 12.2026.pdf". "praia.jpg" stays as it is. */
function addMissingFileExtension(fileName: string, extension: string): string {
  const kind = getFileKind({ name: `file${extension}` });
  const isNamed = kind !== 'document' && getFileKind({ name: fileName }) === kind;
  return isNamed || fileName.toLowerCase().endsWith(extension) ? fileName : fileName + extension;
}

const createNameOfSharedFile = (title: string | undefined, extension: string): string =>
  addMissingFileExtension(
    title || (getFileKind({ name: `file${extension}` }) === 'video' ? 'video' : 'foto'),
    extension,
  );

const toFileWithExtension = ({ content, name }: SharedFile): File =>
  new File([content], addMissingFileExtension(name, getFileExtensionOfMediaType(content.type)), {
    type: content.type,
  });

/** Replaces accents, spaces and other special characters. Some apps can't open a file whose address contains them. */
const replaceSpecialCharactersInFileName = (fileName: string) =>
  fileName
    .normalize('NFD')
    .replace(/\p{M}/gu, '')
    .replace(/[^\w.-]+/g, '-')
    .slice(-80);

/** The folder in the phone's cache for files that are passed to other apps. */
const SHARED_FILES_CACHE_FOLDER = 'shared';

const loadFilesystemPlugin = () => import('@capacitor/filesystem');

/**
 * Shares texts, links and files through the device's share sheet. If the browser has no share sheet, the link is copied
 * or the file is saved.
 */
@Service()
export class ShareSheet {
  /**
   * Shares a file from the server's storage. The request has no session token, because the storage may be on another
   * server.
   */
  async shareFile(address: string, title?: string, content?: Blob): Promise<ShareOutcome> {
    if (Capacitor.isNativePlatform() && !content)
      return this.openPhoneShareSheet({ title, files: [await this.downloadToPhoneCache(address, title)] });
    const bytes = content ?? (await this.downloadSharedFile(address));
    const extension = getFileExtensionOfMediaType(bytes.type) || getFileExtensionOfAddress(address);
    return this.share({ title, file: { content: bytes, name: createNameOfSharedFile(title, extension) } });
  }

  async share({ file, ...content }: SharedContent): Promise<ShareOutcome> {
    const files = file && [toFileWithExtension(file)];
    if (Capacitor.isNativePlatform())
      return this.openPhoneShareSheet({
        ...content,
        files: files && (await Promise.all(files.map(this.writeToCache))),
      });
    const data: ShareData = { ...content, files };
    if ('share' in navigator && navigator.canShare(data)) {
      try {
        return await toShareOutcome(navigator.share(data));
      } catch (error) {
        // If a file took long to load, browsers refuse to open the share sheet. The file is then saved.
        if (!files || (error as Error).name !== 'NotAllowedError') throw error;
      }
    }
    if (file) return this.save(file);
    await navigator.clipboard.writeText(content.url ?? content.text ?? '');
    return 'copied';
  }

  /** Deletes the shared files from the phone's cache, where the phone's next user could find them. */
  async deleteSharedFiles(): Promise<void> {
    if (!Capacitor.isNativePlatform()) return;
    const { Directory, Filesystem } = await loadFilesystemPlugin();
    // The folder does not exist until a file has been shared.
    await Filesystem.rmdir({
      path: SHARED_FILES_CACHE_FOLDER,
      directory: Directory.Cache,
      recursive: true,
    }).catch(() => undefined);
  }

  /** Saves the file to the browser's downloads. */
  save(sharedFile: SharedFile): ShareOutcome {
    const file = toFileWithExtension(sharedFile);
    const link = document.createElement('a');
    link.href = URL.createObjectURL(file);
    link.download = file.name;
    link.click();
    setTimeout(() => URL.revokeObjectURL(link.href), 60_000);
    return 'saved';
  }

  /**
   * Opens the phone's share sheet. Files must already be stored on the phone, because only their addresses are passed
   * on.
   */
  private async openPhoneShareSheet(options: ShareOptions): Promise<ShareOutcome> {
    const { Share } = await import('@capacitor/share');
    return toShareOutcome(Share.share(options));
  }

  private async downloadSharedFile(address: string): Promise<Blob> {
    const response = await fetch(address);
    // The body of an error response is a message from the file storage, not the file.
    if (!response.ok) throw new Error(`The storage answers ${response.status}`);
    return response.blob();
  }

  private readonly writeToCache = async (file: File): Promise<string> => {
    const [{ Directory, Filesystem }, { blobToBase64 }] = await Promise.all([
      loadFilesystemPlugin(),
      import('./base64'),
    ]);
    const { uri } = await Filesystem.writeFile({
      path: `${SHARED_FILES_CACHE_FOLDER}/${replaceSpecialCharactersInFileName(file.name)}`,
      data: await blobToBase64(file),
      directory: Directory.Cache,
      recursive: true,
    });
    return uri;
  };

  /** Lets the phone download the file, because a long video may be too large for the web view. */
  private async downloadToPhoneCache(address: string, title?: string): Promise<string> {
    const [{ Directory, Filesystem }, { FileTransfer }] = await Promise.all([
      loadFilesystemPlugin(),
      import('@capacitor/file-transfer'),
    ]);
    const directory = Directory.Cache;
    const url = new URL(address, location.href).href;
    const path = `${SHARED_FILES_CACHE_FOLDER}/${replaceSpecialCharactersInFileName(createNameOfSharedFile(title, getFileExtensionOfAddress(url) || (title ? '' : '.jpg')))}`;
    // `mkdir` fails if the folder already exists.
    await Filesystem.mkdir({ path: SHARED_FILES_CACHE_FOLDER, directory }).catch(() => undefined);
    const { uri } = await Filesystem.getUri({ path, directory });
    await FileTransfer.downloadFile({ url, path: uri });
    return uri;
  }
}
