import { type ElementRef, linkedSignal, type Signal } from '@angular/core';
import { isSameFile } from '../../records/file-address';

/** What plays, or has been stopped on its way, is not begun again because the server has signed its address anew. */
export const playingAddress = (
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
