import {
  type EnvironmentProviders,
  inject,
  makeEnvironmentProviders,
  provideAppInitializer,
} from '@angular/core';
import { AngularDelegate, ConfigToken } from '@ionic/angular/common';
import { initialize, type IonicConfig } from '@ionic/core/components';
import { PLATFORM } from '../platform/platform';
import { slide } from './slide';

/** The framework puts the focus on the chosen option of a list while that is still hidden, and so in vain. */
function focusOption({ target }: Event): void {
  const list = (target as HTMLElement).querySelector('ion-select-popover');
  const option =
    list?.querySelector<HTMLIonRadioElement>('ion-radio.radio-checked') ??
    list?.querySelector<HTMLIonRadioElement | HTMLIonCheckboxElement>('ion-radio, ion-checkbox');
  void option?.setFocus();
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
      document.addEventListener('ionPopoverDidPresent', focusOption);
      initialize({ ...config, swipeBackEnabled: isIos, ...(isIos && { navAnimation: slide }) });
    }),
    AngularDelegate,
  ]);
}
