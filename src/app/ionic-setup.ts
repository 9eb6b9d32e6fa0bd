import {
  type EnvironmentProviders,
  inject,
  makeEnvironmentProviders,
  provideAppInitializer,
} from '@angular/core';
import { AngularDelegate, ConfigToken } from '@ionic/angular/common';
import { initialize, type IonicConfig, setPlatformOptions } from '@ionic/core/components';
import { hasPhysicalKeyboard } from '../platform/keyboard';
import { PLATFORM } from '../platform/platform';
import { createPageSlideTransition } from './slide-transition';

/**
 * Gives the option list of a select an accessible name, and focuses the selected option once the list is visible. Ionic
 * focuses the option too early.
 */
function focusSelectedOptionInPopover({ target }: Event): void {
  const popover = target as HTMLIonPopoverElement;
  const list = popover.querySelector('ion-select-popover');
  const select = (popover.event as Event | undefined)?.target as HTMLIonSelectElement | undefined;
  list?.querySelector('ion-radio-group')?.setAttribute('aria-label', select?.label ?? '');
  const option =
    list?.querySelector<HTMLIonRadioElement>('ion-radio.radio-checked') ??
    list?.querySelector<HTMLIonRadioElement | HTMLIonCheckboxElement>('ion-radio, ion-checkbox');
  void option?.setFocus();
}

/**
 * Popovers ignore keys during their opening animation. Users with a keyboard get no animation, so that they can type at
 * once.
 */
function skipPopoverAnimationForKeyboardUsers({ target }: Event): void {
  if (hasPhysicalKeyboard()) (target as HTMLIonPopoverElement).animated = false;
}

/** If `window` has a function with this name, Ionic calls this function instead of `requestAnimationFrame`. */
const IONIC_ANIMATION_FRAME_PROPERTY = '__zone_symbol__requestAnimationFrame';

/**
 * Ionic postpones much of its work to the next frame to keep animations smooth. Until the first page is visible there
 * is nothing to animate, so the work runs at once and the app starts faster.
 */
function runIonicFrameCallbacksImmediately(): void {
  const runImmediately = (callback: FrameRequestCallback) => {
    queueMicrotask(() => callback(performance.now()));
    return 0;
  };
  Object.assign(window, { [IONIC_ANIMATION_FRAME_PROPERTY]: runImmediately });
  setPlatformOptions({ raf: runImmediately });
}

/** Lets Ionic use real animation frames again once the first page is visible. Its animations need them. */
export function enableIonicAnimations(): void {
  Reflect.deleteProperty(window, IONIC_ANIMATION_FRAME_PROPERTY);
  setPlatformOptions({ raf: (callback: FrameRequestCallback) => requestAnimationFrame(callback) });
}

/**
 * Sets up Ionic without `provideIonicAngular`, which would add Angular's router and the code of all dialogs to the
 * first download. `Overlays` loads the dialogs when they are needed.
 */
export function provideIonic(config: IonicConfig): EnvironmentProviders {
  return makeEnvironmentProviders([
    // Lets Ionic set the parameters of a page as Angular inputs.
    { provide: ConfigToken, useValue: { ...config, useSetInputAPI: true } },
    provideAppInitializer(() => {
      document.documentElement.classList.add('ion-ce');
      // Only the iOS app needs a swipe gesture for Back, because browsers have their own.
      const isIos = inject(PLATFORM) === 'ios';
      document.addEventListener('ionPopoverWillPresent', skipPopoverAnimationForKeyboardUsers);
      document.addEventListener('ionPopoverDidPresent', focusSelectedOptionInPopover);
      runIonicFrameCallbacksImmediately();
      initialize({
        ...config,
        // Lets the arrow keys work the same in date fields on all devices: up increases the value.
        platform: { mobile: () => true },
        swipeBackEnabled: isIos,
        ...(isIos && { navAnimation: createPageSlideTransition }),
      });
    }),
    AngularDelegate,
  ]);
}
