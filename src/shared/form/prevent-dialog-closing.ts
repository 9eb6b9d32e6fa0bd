import { afterNextRender } from '@angular/core';

/**
 * Prevents Back, Escape and a tap outside from closing the dialog while `isHeld` returns true. The dialog's own buttons
 * still close it.
 */
export function preventDialogClosing(host: Element, isHeld: () => boolean): void {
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
