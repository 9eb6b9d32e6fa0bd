import { inject, Service } from '@angular/core';
import { Capacitor } from '@capacitor/core';
import { EDITABLE } from './keys';
import { PLATFORM } from './platform';

/** An iPhone's keyboard shortens the page, which may hide the focused field. This scrolls to the field. */
function showField(): void {
  const field = document.activeElement;
  if (field?.matches(EDITABLE))
    (field.closest('ion-input, ion-textarea') ?? field).scrollIntoView({ block: 'nearest' });
}

/** The device's language, id and app version, and the system's elements around the app, such as the splash screen. */
@Service()
export class Device {
  private readonly isAndroid = inject(PLATFORM) === 'android';
  private readonly isPhone = Capacitor.isNativePlatform();

  /** A language tag such as "pt-BR". */
  async language(): Promise<string> {
    if (!this.isPhone) return navigator.language;
    const { Device: device } = await import('@capacitor/device');
    return (await device.getLanguageTag()).value;
  }

  async id(): Promise<string> {
    const { Device: device } = await import('@capacitor/device');
    return (await device.getId()).identifier;
  }

  /** The version of the installed app, or undefined in a browser. */
  async version(): Promise<string | undefined> {
    if (!this.isPhone) return undefined;
    const { App } = await import('@capacitor/app');
    return (await App.getInfo()).version;
  }

  /** Sends the app to the background. Android users expect this when they press Back on the first page. */
  async minimize(): Promise<void> {
    if (!this.isPhone || !this.isAndroid) return;
    const { App } = await import('@capacitor/app');
    await App.minimizeApp();
  }

  /** Hides the splash screen, and sets up the status bar and the keyboard. */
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

  /** Older Android versions require this permission for the photo library. */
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
