import { Service } from '@angular/core';
import { Capacitor } from '@capacitor/core';

/**
 * Returns undefined unless the address begins with http or https. Other addresses could run scripts or access the
 * device.
 */
export function toSafeWebAddress(address: string | undefined): string | undefined {
  if (!address || !URL.canParse(address.trim())) return undefined;
  const { href, protocol } = new URL(address.trim());
  return /^https?:$/.test(protocol) ? href : undefined;
}

const ADDRESS_WITH_SCHEME_PATTERN = /^(\/|[a-z][a-z\d+.-]*:(?!\d))/i;

/** Completes an address that a user has typed, such as "www.example.com". Returns undefined if it is no web address. */
export function completeTypedWebAddress(typedAddress: string | undefined): string | undefined {
  const address = typedAddress?.trim() ?? '';
  return toSafeWebAddress(ADDRESS_WITH_SCHEME_PATTERN.test(address) ? address : `http://${address}`);
}

/** Opens addresses outside the app: on phones in the in-app browser, otherwise in a new window. */
@Service()
export class ExternalBrowser {
  /** Returns whether the address could be opened. */
  async open(address: string | undefined): Promise<boolean> {
    const url = completeTypedWebAddress(address);
    if (!url) {
      console.error(`Not an address to open: ${address}`);
      return false;
    }
    if (Capacitor.isNativePlatform()) {
      const { Browser } = await import('@capacitor/browser');
      await Browser.open({ url, toolbarColor: '#ff0000' });
    } else {
      window.open(url, '_blank', 'noopener');
    }
    return true;
  }
}
