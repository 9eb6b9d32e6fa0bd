import { fileURLToPath } from 'node:url';
import type { Page } from '@playwright/test';

export type Platform = 'android' | 'ios';

interface Call {
  callbackId: string;
  pluginId: string;
  methodName: string;
  options: Record<string, string>;
}

declare global {
  interface Window {
    Capacitor: {
      PluginHeaders?: object[];
      Plugins?: object;
      fromNative?(answer: object): void;
      triggerEvent?(name: string, target: string): void;
    };
    /** The calls to native plugins that the app has made, such as "Share.share". */
    nativeCalls: [name: string, options: Record<string, string>][];
    /** The texts of the next QR codes that the scanner reads. */
    codes?: string[];
    /** The files that the user selects in the phone's gallery. */
    chosen?: string[];
    /** True if the phone has too little memory. Android then closes the app when the camera opens. */
    isShort?: boolean;
    /** The errors that plugin calls return, by the name of the call. */
    failures?: Record<string, { code: string; message: string }>;
    webkit?: object;
    androidBridge?: object;
  }
}

const bridge = fileURLToPath(
  new URL('../node_modules/@capacitor/ios/Sources/Capacitor/assets/native-bridge.js', import.meta.url),
);

/** Makes the browser behave like the installed app on a phone, with simulated native plugins. */
export async function becomePhone(page: Page, platform: Platform): Promise<void> {
  await page.addInitScript(nativeEnd, platform);
  await page.addInitScript({ path: bridge });
}

/** Simulates the phone's native plugins. Runs in the browser before the app starts. */
function nativeEnd(platform: Platform): void {
  const file = (name: string) => ({
    uri: `file:///cache/${name}`,
    webPath: `${location.origin}/_capacitor_file_/cache/${name}`,
    saved: false,
  });
  const plugins: Record<string, Record<string, (options: Record<string, string>) => unknown>> = {
    App: {
      getInfo: () => ({ name: 'Intranet', id: 'com.example.intranet', build: '1', version: '9.9' }),
      ...(platform === 'android' && { minimizeApp: () => undefined }),
    },
    Browser: { open: () => undefined },
    Camera: {
      // The app takes photos with this method on Android, where the photo survives if Android closes the app.
      getPhoto: () => ({ ...file('photo.jpg'), path: file('photo.jpg').uri, format: 'jpeg' }),
      takePhoto: () => ({ type: 0, ...file('photo.jpg') }),
      recordVideo: () => ({ type: 1, ...file('video.mp4') }),
      chooseFromGallery: () => ({
        results: (window.chosen ?? []).map((name) => ({ type: +name.endsWith('mp4'), ...file(name) })),
      }),
    },
    CapacitorBarcodeScanner: { scanBarcode: () => ({ ScanResult: window.codes?.shift() ?? '' }) },
    // Development builds write to the phone's log as soon as the app starts.
    Console: { log: () => undefined },
    Device: {
      getId: () => ({ identifier: 'a-phone' }),
      getLanguageTag: () => ({ value: 'pt-BR' }),
    },
    Filesystem: {
      checkPermissions: () => ({ publicStorage: 'granted' }),
      mkdir: () => undefined,
      rmdir: () => undefined,
      writeFile: ({ path }) => ({ uri: `file:///cache/${path}` }),
      getUri: ({ path }) => ({ uri: `file:///cache/${path}` }),
    },
    FileTransfer: { downloadFile: ({ path }) => ({ path }) },
    Keyboard: platform === 'ios' ? { setScroll: () => undefined } : {},
    Network: {},
    ...(platform === 'android' && { Playback: { start: () => undefined, stop: () => undefined } }),
    Preferences: {
      get: ({ key }) => ({ value: localStorage.getItem(key) }),
      set: ({ key, value }) => localStorage.setItem(key, value),
      remove: ({ key }) => localStorage.removeItem(key),
      keys: () => ({ keys: Object.keys(localStorage) }),
    },
    Share: { share: () => ({ activityType: '' }) },
    SplashScreen: { hide: () => undefined },
    SystemBars: { setStyle: () => undefined },
  };

  window.nativeCalls = [];
  const receive = ({ callbackId, pluginId, methodName, options }: Call) => {
    window.nativeCalls.push([`${pluginId}.${methodName}`, options]);
    if (options?.eventName === 'appRestoredResult') {
      const data = { pluginId: 'Camera', methodName: 'getPhoto', success: true, data: file('photo.jpg') };
      setTimeout(() =>
        window.Capacitor.fromNative?.({ callbackId, pluginId, methodName, success: true, data, save: true }),
      );
      return;
    }
    if (methodName.includes('Listener') || (window.isShort && methodName === 'getPhoto')) return;
    const error = window.failures?.[`${pluginId}.${methodName}`];
    const data = error ? undefined : plugins[pluginId][methodName](options);
    setTimeout(() =>
      window.Capacitor.fromNative?.({ callbackId, pluginId, methodName, success: !error, data, error }),
    );
  };
  if (platform === 'ios') {
    window.webkit = { messageHandlers: { bridge: { postMessage: receive } } };
    // iOS 17 doesn't support these browser functions.
    for (const name of ['AudioDecoder', 'AudioEncoder']) Reflect.deleteProperty(window, name);
    Reflect.deleteProperty(URL, 'parse');
  } else {
    window.androidBridge = { postMessage: (call: string) => receive(JSON.parse(call) as Call) };
  }
  const listening = [{ name: 'addListener' }, { name: 'removeListener' }];
  window.Capacitor = {
    PluginHeaders: Object.entries(plugins).map(([name, methods]) => ({
      name,
      methods: [...listening, ...Object.keys(methods).map((method) => ({ name: method, rtype: 'promise' }))],
    })),
    // Android registers this plugin before the app starts. Capacitor uses the plugin to receive presses of the Back
    // button.
    ...(platform === 'android' && {
      Plugins: { App: { addListener: (event: string) => window.nativeCalls.push([`App.${event}`, {}]) } },
    }),
  };
}
