/** Settings that are fixed when the app is built. All others come from the server's configuration. */
export interface Settings {
  /** Has no trailing slash, because the paths of server calls begin with one. */
  apiBaseUrl: string;
  /** Ends in "/websocket/". The app appends the user's identity. */
  socketBaseUrl: string;
  officeViewerUrl: string;
  pdfViewerUrl: string;
  /** Below this address, pictures are stored in several sizes, such as "/medium/". */
  staticMediaUrl: string;
  defaultUserPictureUrl: string;
  /** The picture that the server returns for polls without a picture of their own. */
  defaultPollPictureUrl: string;
  /** The address at which the service desk's system finds files that the app has uploaded. Ends in a slash. */
  publicStorageUrl: string;
  appStoreUrl: string;
  playStoreUrl: string;
  /** Makes a browser behave like a phone, "android" or "ios", during development. Phones ignore this setting. */
  platform?: string;
  /**
   * Enables push notifications on phones. An Android app crashes if the push files described in the README are missing.
   */
  hasPush?: boolean;
  /** The sandbox sends push notifications from this address. Without it, the phone's push service is used. */
  pushFeedUrl?: string;
  /** Lets developers open any page directly by its name. */
  loadPreview?: () => Promise<typeof import('../navigation/preview')>;
}
