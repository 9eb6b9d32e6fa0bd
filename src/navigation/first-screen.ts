import { quickStore } from '../platform/quick-store';
import { loaderOf, pageNameOfSegment } from './page-registry';

const KEY = 'firstScreen';

export const rememberFirstScreen = (name: string): void => quickStore.set(KEY, name);

/** Has the code of the screen that will most likely open first on its way before the app itself runs. */
export function fetchFirstScreen(): void {
  const name = quickStore.get('jwt')
    ? (pageNameOfSegment(location.pathname.split('/').at(-1) ?? '') ?? quickStore.get(KEY) ?? '')
    : 'Login';
  // The app asks for it again, and then says what went wrong.
  loaderOf(name)?.().catch(() => undefined);
}
