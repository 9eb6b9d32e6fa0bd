import type { Settings } from './type';

/** The settings for a company's own server. Enter its addresses here, then build with `-c company`. */
export const settings: Settings = {
  apiBaseUrl: 'https://intranet.example.com/api',
  socketBaseUrl: 'wss://intranet.example.com/websocket/',
  officeViewerUrl: '',
  pdfViewerUrl: 'https://files.example.com/pdfjs/web/viewer.html',
  staticMediaUrl: 'https://intranet.example.com/media',
  defaultUserPictureUrl: 'https://intranet.example.com/media/default_user.jpg',
  defaultPollPictureUrl: 'https://intranet.example.com/media/default_poll.jpg',
  publicStorageUrl: 'https://files.example.com/storage/',
  appStoreUrl: 'https://apps.apple.com/app/',
  playStoreUrl: 'https://play.google.com/store/apps/details',
  hasPush: false,
};
