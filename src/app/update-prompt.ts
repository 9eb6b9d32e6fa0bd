import { inject, Service } from '@angular/core';
import { ExternalBrowser } from '../platform/browser';
import { Device } from '../platform/device';
import { PLATFORM } from '../platform/platform';
import type { ConfigurationTO } from '../records/records';
import { Messages } from '../services/overlays/messages';
import { Overlays } from '../services/overlays/overlays';
import { settings } from '../settings/settings';

/** Offers an update in the app store if the installed app is older than the version in the company's configuration. */
@Service()
export class UpdatePrompt {
  private readonly platform = inject(PLATFORM);
  private readonly device = inject(Device);
  private readonly browser = inject(ExternalBrowser);
  private readonly overlays = inject(Overlays);
  private readonly messages = inject(Messages);

  async updateApp(configuration: ConfigurationTO): Promise<void> {
    const installed = await this.device.getAppVersion();
    const { iosVersion, androidVersion, appIOSUrl = '', appAndroidUrl = '' } = configuration;
    const latest = this.platform === 'ios' ? iosVersion : androidVersion;
    if (!installed || !latest || !isOlderAppVersion(installed, latest)) return;
    const storeAddress =
      this.platform === 'ios'
        ? `${settings.appStoreUrl}${encodeURIComponent(appIOSUrl)}?ls=1&mt=8`
        : `${settings.playStoreUrl}?id=${encodeURIComponent(appAndroidUrl)}`;
    const alerts = await this.overlays.getAlertController();
    const alert = await alerts.create({
      header: this.messages.translate('Atualização Disponível'),
      message: this.messages.translate('Você deseja atualizar a versão do seu aplicativo para seguir.'),
      buttons: [
        { text: this.messages.translate('Atualizar'), handler: () => void this.browser.open(storeAddress) },
      ],
    });
    await alert.present();
  }
}

/** Compares version numbers part by part: 2.9 is lower than 2.10. */
export function isOlderAppVersion(installedVersion: string, latestVersion: string): boolean {
  const [a, b] = [installedVersion, latestVersion].map((version) =>
    version.split('.').map((part) => parseInt(part, 10) || 0),
  );
  for (let i = 0; i < Math.max(a.length, b.length); i++) {
    const difference = (a[i] ?? 0) - (b[i] ?? 0);
    if (difference !== 0) return difference < 0;
  }
  return false;
}
