import { safeLocalStorage } from '../platform/safe-local-storage';
import { findLoadFunctionOfPage, findPageBySegment } from './page-registry';

const FIRST_PAGE_STORAGE_KEY = 'firstScreen';

export const storeFirstPageName = (name: string): void => safeLocalStorage.set(FIRST_PAGE_STORAGE_KEY, name);

/** Starts to load the code of the page that will probably open first, before the app itself runs. */
export function preloadCodeOfFirstPage(): void {
  const name = safeLocalStorage.get('jwt')
    ? (findPageBySegment(location.pathname.split('/').at(-1) ?? '') ??
      safeLocalStorage.get(FIRST_PAGE_STORAGE_KEY) ??
      '')
    : 'Login';
  // An error is ignored here, because the app loads the code again when it opens the page.
  findLoadFunctionOfPage(name)?.().catch(() => undefined);
}
