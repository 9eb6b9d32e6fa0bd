import { inject, Service } from '@angular/core';
import { Capacitor } from '@capacitor/core';
import { TEXT_FIELD_SELECTOR } from './keyboard';
import { PLATFORM } from './platform';

/**
 * When an iPhone's keyboard opens, the page becomes shorter. Scrolls to the focused field, so that it stays visible.
 */
function scrollToFocusedField(): void {
  const field = document.activeElement;
  if (field?.matches(TEXT_FIELD_SELECTOR))
    (field.closest('ion-input, ion-textarea') ?? field).scrollIntoView({ block: 'nearest' });
}

/** The device's language, id and app version, and the system's elements around the app, such as the splash screen. */
@Service()
export class Device {
  private readonly isAndroid = inject(PLATFORM) === 'android';
  private readonly isPhone = Capacitor.isNativePlatform();

  /** A language tag such as "pt-BR". */
  async getDeviceLanguage(): Promise<string> {
    if (!this.isPhone) return navigator.language;
    const { Device: device } = await import('@capacitor/device');
    return (await device.getLanguageTag()).value;
  }

  async getDeviceId(): Promise<string> {
    const { Device: device } = await import('@capacitor/device');
    return (await device.getId()).identifier;
  }

  /** The version of the installed app, or undefined in a browser. */
  async getAppVersion(): Promise<string | undefined> {
    if (!this.isPhone) return undefined;
    const { App } = await import('@capacitor/app');
    return (await App.getInfo()).version;
  }

  /** Sends the app to the background. Android users expect this when they press Back on the first page. */
  async minimizeApp(): Promise<void> {
    if (!this.isPhone || !this.isAndroid) return;
    const { App } = await import('@capacitor/app');
    await App.minimizeApp();
  }

  /** Hides the splash screen, and sets up the status bar and the keyboard. */
  async hideSplashScreen(): Promise<void> {
    if (!this.isPhone) return;
    const [{ keepStatusBarReadable }, { SplashScreen }, { Keyboard }] = await Promise.all([
      import('./status-bar'),
      import('@capacitor/splash-screen'),
      import('@capacitor/keyboard'),
    ]);
    keepStatusBarReadable();
    if (!this.isAndroid) {
      await Keyboard.setScroll({ isDisabled: true }).catch(console.error);
      addEventListener('resize', scrollToFocusedField);
    }
    await SplashScreen.hide();
  }

  /** Older Android versions require this permission for the photo library. */
  async requestStoragePermission(): Promise<void> {
    if (!this.isPhone || !this.isAndroid) return;
    const { Filesystem } = await import('@capacitor/filesystem');
    const granted = await Filesystem.checkPermissions().then(
      ({ publicStorage }) => publicStorage === 'granted',
      () => false,
    );
    if (!granted) console.log('Storage:', await Filesystem.requestPermissions());
  }
}
