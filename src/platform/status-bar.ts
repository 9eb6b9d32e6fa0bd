import { SystemBars, SystemBarsStyle, SystemBarType } from '@capacitor/core';
import { debounceTime, distinctUntilChanged, fromEvent, map, merge, startWith } from 'rxjs';

/** Events after which another page, dialog or menu may be at the top of the screen. */
const IONIC_PAGE_CHANGE_EVENTS = [
  'ionNavDidChange',
  'ionModalWillPresent',
  'ionModalDidDismiss',
  'ionWillOpen',
  'ionDidClose',
];

/** Pages and menus with a dark top, on which the status bar needs light text. */
const PAGES_WITH_DARK_TOP_SELECTOR = 'ion-menu.show-menu, page-login';
const DIALOGS_WITH_DARK_TOP_SELECTOR = '.photo-viewer, :has(page-message-video-play, app-camera-view)';

function isPageTopDark(): boolean {
  const dialog = [...document.querySelectorAll('ion-modal:not(.overlay-hidden)')].at(-1);
  return dialog
    ? dialog.matches(DIALOGS_WITH_DARK_TOP_SELECTOR)
    : document.querySelector(PAGES_WITH_DARK_TOP_SELECTOR) !== null;
}

/** Adapts the colour of the clock and the battery in the status bar to the page below them. */
export function keepStatusBarReadable(): void {
  merge(...IONIC_PAGE_CHANGE_EVENTS.map((name) => fromEvent(document, name, { capture: true })))
    .pipe(startWith(undefined), debounceTime(50), map(isPageTopDark), distinctUntilChanged())
    .subscribe((dark) => {
      const style = dark ? SystemBarsStyle.Dark : SystemBarsStyle.Light;
      SystemBars.setStyle({ style, bar: SystemBarType.StatusBar }).catch(console.error);
    });
}
