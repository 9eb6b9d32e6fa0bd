/** Addresses fixed when the app is built; everything else comes from the server's configuration. */
export interface Settings {
  /** Without a trailing slash: server paths begin with one. */
  apiBaseUrl: string;
  /** Ends in "/websocket/"; the user's identity record follows. */
  socketBaseUrl: string;
  officeViewerUrl: string;
  pdfViewerUrl: string;
  /** Pictures stand below it in sizes, such as "/medium/". */
  staticMediaUrl: string;
  defaultUserPictureUrl: string;
  /** The picture that the server gives polls without one of their own. */
  defaultPollPictureUrl: string;
  /** Below it others than the app find stored files; ends in a slash. */
  publicStorageUrl: string;
  appStoreUrl: string;
  playStoreUrl: string;
  /** Lets a browser try the phone's side of the app; a phone always knows what it is. */
  platform?: string;
  /** Phones get push notices. Without the push files of the README an Android app then crashes. */
  hasPush?: boolean;
  /** Where the app gets its push notices when there is no push service. */
  pushFeedUrl?: string;
  /** Opens any screen for a look. */
  loadPreview?: () => Promise<typeof import('../navigation/preview')>;
}
