import { type ElementRef, linkedSignal, type Signal } from '@angular/core';
import { areAddressesOfSameFile } from '../../records/file-address';

/**
 * Returns the address for a video or audio player. The server returns a new address for the same file with each
 * request, and a new address would restart the player. Once playback has begun, the address therefore stays the same.
 */
export const keepMediaAddressDuringPlayback = (
  address: () => string | undefined,
  player: Signal<ElementRef<HTMLMediaElement> | undefined>,
): Signal<string | undefined> =>
  linkedSignal<string | undefined, string | undefined>({
    source: address,
    computation: (address, previous) => {
      const { paused = true, currentTime = 0 } = player()?.nativeElement ?? {};
      const hasBegun = !paused || currentTime > 0;
      return hasBegun && areAddressesOfSameFile(address, previous?.value) ? previous?.value : address;
    },
  });
