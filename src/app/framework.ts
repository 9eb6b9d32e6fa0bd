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

/** The framework gives a select's list no name, and puts the focus on the chosen option while that is still hidden. */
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

/** A popover takes keys only once it stands: for those who have them, that is at once. */
function hurryChoices({ target }: Event): void {
  if (hasKeys()) (target as HTMLIonPopoverElement).animated = false;
}

/** Where the framework looks for the browser's own frames. */
const FRAMES = '__zone_symbol__requestAnimationFrame';

/**
 * The framework leaves much of its work to the next frame, so that what is on the screen stays fluent. Until the first
 * screen stands there is nothing to disturb: it does that work at once, and no frame is drawn in vain.
 */
function hurry(): void {
  const atOnce = (work: FrameRequestCallback) => {
    queueMicrotask(() => work(performance.now()));
    return 0;
  };
  Object.assign(window, { [FRAMES]: atOnce });
  setPlatformOptions({ raf: atOnce });
}

/** Something can be seen: from now on it shall move fluently. */
export function keepFrames(): void {
  Reflect.deleteProperty(window, FRAMES);
  setPlatformOptions({ raf: (work: FrameRequestCallback) => requestAnimationFrame(work) });
}

/**
 * Sets the screen framework up. Its own `provideIonicAngular` does the same, but brings the browser's router
 * and the code of all dialogs into the first download; `Overlays` provides the dialogs when they are needed.
 */
export function provideFramework(config: IonicConfig): EnvironmentProviders {
  return makeEnvironmentProviders([
    // Parameters of screens arrive in their inputs.
    { provide: ConfigToken, useValue: { ...config, useSetInputAPI: true } },
    provideAppInitializer(() => {
      document.documentElement.classList.add('ion-ce');
      // Browsers have a swipe back of their own.
      const isIos = inject(PLATFORM) === 'ios';
      document.addEventListener('ionPopoverWillPresent', hurryChoices);
      document.addEventListener('ionPopoverDidPresent', focusOption);
      hurry();
      initialize({
        ...config,
        // Wheels are sliders: up means more, for every keyboard and for the swipes of screen readers.
        platform: { mobile: () => true },
        swipeBackEnabled: isIos,
        ...(isIos && { navAnimation: slide }),
      });
    }),
    AngularDelegate,
  ]);
}
