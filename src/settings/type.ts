/** Settings that are fixed when the app is built. All other settings come from the server's configuration. */
export interface Settings {
  /** Has no trailing slash, because the paths of server calls begin with a slash. */
  apiBaseUrl: string;
  /** Ends in "/websocket/". The app appends the user's identity. */
  socketBaseUrl: string;
  /**
   * A website that displays Word, Excel and PowerPoint files. It receives the address of each file that a user opens,
   * and can then read the file. If this setting is empty, the browser opens or downloads the file itself.
   */
  officeViewerUrl: string;
  /** The same for PDF files on Android, whose in-app browser can't display them. */
  pdfViewerUrl: string;
  /**
   * The folder of the server's pictures. Its subfolders contain the same pictures in different sizes, for example
   * "medium".
   */
  staticMediaUrl: string;
  defaultUserPictureUrl: string;
  /** The server sends this address for polls that have no picture. */
  defaultPollPictureUrl: string;
  /** The service desk downloads the files of its tickets from this address. Ends in a slash. */
  publicStorageUrl: string;
  appStoreUrl: string;
  playStoreUrl: string;
  /** Makes a browser behave like a phone, "android" or "ios", during development. Phones ignore this setting. */
  platform?: string;
  /**
   * Enables push notifications on phones. An Android app crashes if the push files described in `docs/phones.md` are
   * missing.
   */
  hasPush?: boolean;
  /** During development, the app receives push notifications from this address of the sandbox. */
  pushFeedUrl?: string;
  /** Lets developers open any page directly by its name. */
  loadPreview?: () => Promise<typeof import('../navigation/preview')>;
}
