import { inject, Service } from '@angular/core';
import { Capacitor } from '@capacitor/core';
import { EDITABLE } from './keys';
import { PLATFORM } from './platform';

/** An iPhone's keyboard takes its room from below, and leaves the field that it opened for out of sight. */
function showField(): void {
  const field = document.activeElement;
  if (field?.matches(EDITABLE))
    (field.closest('ion-input, ion-textarea') ?? field).scrollIntoView({ block: 'nearest' });
}

/** What the device says of itself, and the parts of its screen outside the web view. */
@Service()
export class Device {
  private readonly isAndroid = inject(PLATFORM) === 'android';
  private readonly isPhone = Capacitor.isNativePlatform();

  /** Such as "pt-BR". */
  async language(): Promise<string> {
    if (!this.isPhone) return navigator.language;
    const { Device: device } = await import('@capacitor/device');
    return (await device.getLanguageTag()).value;
  }

  async id(): Promise<string> {
    const { Device: device } = await import('@capacitor/device');
    return (await device.getId()).identifier;
  }

  /** The installed app's version; a browser has none. */
  async version(): Promise<string | undefined> {
    if (!this.isPhone) return undefined;
    const { App } = await import('@capacitor/app');
    return (await App.getInfo()).version;
  }

  /** Puts the app behind the others, as an Android user expects of Back on the first screen. */
  async minimize(): Promise<void> {
    if (!this.isPhone || !this.isAndroid) return;
    const { App } = await import('@capacitor/app');
    await App.minimizeApp();
  }

  /** Ends the splash screen and dresses the status bar. */
  async showApp(): Promise<void> {
    if (!this.isPhone) return;
    const [{ watchStatusBar }, { SplashScreen }, { Keyboard }] = await Promise.all([
      import('./status-bar'),
      import('@capacitor/splash-screen'),
      import('@capacitor/keyboard'),
    ]);
    watchStatusBar();
    if (!this.isAndroid) {
      await Keyboard.setScroll({ isDisabled: true }).catch(console.error);
      addEventListener('resize', showField);
    }
    await SplashScreen.hide();
  }

  /** Older Androids let an app at the photo library only after asking. */
  async askForStorage(): Promise<void> {
    if (!this.isPhone || !this.isAndroid) return;
    const { Filesystem } = await import('@capacitor/filesystem');
    const granted = await Filesystem.checkPermissions().then(
      ({ publicStorage }) => publicStorage === 'granted',
      () => false,
    );
    if (!granted) console.log('Storage:', await Filesystem.requestPermissions());
  }
}
