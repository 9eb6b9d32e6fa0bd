import type { CapacitorConfig } from '@capacitor/cli';

const config: CapacitorConfig = {
  appId: 'com.example.intranet',
  appName: 'Intranet',
  webDir: 'dist/company/browser',
  plugins: {
    PushNotifications: { presentationOptions: ['badge', 'sound', 'banner', 'list'] },
    SystemBars: { style: 'LIGHT', initialViewportFitValueHint: 'cover' },
    SplashScreen: { launchAutoHide: false, backgroundColor: '#20409a' },
  },
};

export default config;
