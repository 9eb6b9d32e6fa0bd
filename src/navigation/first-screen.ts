import { quickStore } from '../platform/quick-store';
import { loaderOf, pageNameOfSegment } from './page-registry';

const KEY = 'firstScreen';

export const rememberFirstScreen = (name: string): void => quickStore.set(KEY, name);

/** Starts to load the code of the page that will probably open first, before the app itself runs. */
export function fetchFirstScreen(): void {
  const name = quickStore.get('jwt')
    ? (pageNameOfSegment(location.pathname.split('/').at(-1) ?? '') ?? quickStore.get(KEY) ?? '')
    : 'Login';
  // The app loads the same code again when it opens the page, and reports the error then.
  loaderOf(name)?.().catch(() => undefined);
}
