import { type ElementRef, linkedSignal, type Signal } from '@angular/core';
import { isSameFile } from '../../records/file-address';

/**
 * The address for a video or audio player. The server signs addresses anew in each response, and a changed address
 * would restart the player. Once playback has begun, the player therefore keeps the address until another file is
 * displayed.
 */
export const toPlayerAddress = (
  address: () => string | undefined,
  player: Signal<ElementRef<HTMLMediaElement> | undefined>,
): Signal<string | undefined> =>
  linkedSignal<string | undefined, string | undefined>({
    source: address,
    computation: (address, previous) => {
      const { paused = true, currentTime = 0 } = player()?.nativeElement ?? {};
      const hasBegun = !paused || currentTime > 0;
      return hasBegun && isSameFile(address, previous?.value) ? previous?.value : address;
    },
  });
