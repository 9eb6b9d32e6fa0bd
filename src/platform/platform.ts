import { InjectionToken } from '@angular/core';
import { Capacitor } from '@capacitor/core';
import { settings } from '../settings/settings';

/** "core" is the desktop browser. */
export type PlatformName = 'core' | 'android' | 'ios';

const toPhonePlatform = (name: string | undefined): PlatformName | undefined =>
  name === 'android' || name === 'ios' ? name : undefined;

export const PLATFORM = new InjectionToken<PlatformName>('platform', {
  factory: () => toPhonePlatform(Capacitor.getPlatform()) ?? toPhonePlatform(settings.platform) ?? 'core',
});
