import { afterNextRender } from '@angular/core';

/** Keeps Back, Escape and a tap beside the dialog from leaving what would be lost. Its own buttons leave it always. */
export function holdDialog(host: Element, isHeld: () => boolean): void {
  afterNextRender(() => {
    const modal = host.closest('ion-modal');
    if (!modal) return;
    const { canDismiss } = modal;
    modal.canDismiss = (data, role) => {
      if (role !== 'done' && role !== 'replaced' && isHeld()) return Promise.resolve(false);
      return typeof canDismiss === 'function' ? canDismiss(data, role) : Promise.resolve(canDismiss);
    };
  });
}
