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
      initialize({ ...config, swipeBackEnabled: isIos, ...(isIos && { navAnimation: slide }) });
    }),
    AngularDelegate,
  ]);
}
