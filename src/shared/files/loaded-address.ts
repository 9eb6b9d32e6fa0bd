import { linkedSignal, type WritableSignal } from '@angular/core';
import { areAddressesOfSameFile } from '../../records/file-address';

/**
 * Returns the address from which the browser has loaded a file. The server returns a new address for the same file with
 * each response, and the browser would load the file again. While `isLoaded` returns false, the newest address is used,
 * because an older one may have expired.
 */
export const keepAddressOfLoadedFile = (
  newestAddress: () => string | undefined,
  isLoaded: () => unknown,
): WritableSignal<string | undefined> =>
  linkedSignal<string | undefined, string | undefined>({
    source: newestAddress,
    computation: (address, previous) =>
      isLoaded() && areAddressesOfSameFile(address, previous?.value) ? previous?.value : address,
  });
