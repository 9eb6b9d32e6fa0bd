import {
  type EnvironmentProviders,
  inject,
  makeEnvironmentProviders,
  provideAppInitializer,
} from '@angular/core';
import { AngularDelegate, ConfigToken } from '@ionic/angular/common';
import { initialize, type IonicConfig, setPlatformOptions } from '@ionic/core/components';
import { hasKeys } from '../platform/keys';
import { PLATFORM } from '../platform/platform';
import { slide } from './slide';

/**
 * Ionic gives the option list of a select no accessible name, and focuses the chosen option while it is still hidden.
 */
function focusOption({ target }: Event): void {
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
 * A popover ignores keys until its opening animation has ended. Without an animation, keyboard users can continue at
 * once.
 */
function hurryChoices({ target }: Event): void {
  if (hasKeys()) (target as HTMLIonPopoverElement).animated = false;
}

/** If `window` has this property, Ionic calls it in place of `requestAnimationFrame`. */
const FRAMES = '__zone_symbol__requestAnimationFrame';

/**
 * Ionic postpones much of its work to the next frame to keep animations smooth. Until the first page is visible there
 * is nothing to animate, so the work runs at once and the app starts faster.
 */
function hurry(): void {
  const atOnce = (work: FrameRequestCallback) => {
    queueMicrotask(() => work(performance.now()));
    return 0;
  };
  Object.assign(window, { [FRAMES]: atOnce });
  setPlatformOptions({ raf: atOnce });
}

/**
 * Lets Ionic wait for frames again. Called when the first page is visible, because animations are possible from then
 * on.
 */
export function keepFrames(): void {
  Reflect.deleteProperty(window, FRAMES);
  setPlatformOptions({ raf: (work: FrameRequestCallback) => requestAnimationFrame(work) });
}

/**
 * Sets up Ionic. Its own `provideIonicAngular` would add Angular's router and the code of all dialogs to the first
 * download. `Overlays` loads the dialogs when they are needed.
 */
export function provideFramework(config: IonicConfig): EnvironmentProviders {
  return makeEnvironmentProviders([
    // Ionic passes the parameters of a page to its inputs.
    { provide: ConfigToken, useValue: { ...config, useSetInputAPI: true } },
    provideAppInitializer(() => {
      document.documentElement.classList.add('ion-ce');
      // Browsers have their own swipe gesture for Back.
      const isIos = inject(PLATFORM) === 'ios';
      document.addEventListener('ionPopoverWillPresent', hurryChoices);
      document.addEventListener('ionPopoverDidPresent', focusOption);
      hurry();
      initialize({
        ...config,
        // Makes the wheels of date fields work the same everywhere, for keyboards and screen readers: up increases the
        // value.
        platform: { mobile: () => true },
        swipeBackEnabled: isIos,
        ...(isIos && { navAnimation: slide }),
      });
    }),
    AngularDelegate,
  ]);
}
