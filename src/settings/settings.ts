import type { Settings } from './type';

/** The settings for the sandbox, which serves both the app and the API from one address. */
const { origin, host, protocol, search } = location;
const query = new URLSearchParams(search);

export const settings: Settings = {
  apiBaseUrl: `${origin}/api`,
  socketBaseUrl: `${protocol === 'https:' ? 'wss' : 'ws'}://${host}/websocket/`,
  officeViewerUrl: `${origin}/viewer/office`,
  pdfViewerUrl: `${origin}/viewer/pdf`,
  staticMediaUrl: `${origin}/media`,
  defaultUserPictureUrl: `${origin}/assets/img/default_user.jpg`,
  defaultPollPictureUrl: `${origin}/media/poll.svg`,
  publicStorageUrl: `${origin}/media/storage/`,
  appStoreUrl: `${origin}/store/ios/`,
  playStoreUrl: `${origin}/store/android`,
  platform: query.get('platform') ?? undefined,
  pushFeedUrl: `${origin}/sandbox/push`,
  loadPreview: query.has('screen') ? () => import('../navigation/preview') : undefined,
};
