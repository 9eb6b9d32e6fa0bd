import { afterNextRender } from '@angular/core';

/**
 * Prevents Back, Escape and a tap outside from closing the dialog while `mustStayOpen` returns true. The dialog's own
 * buttons still close it.
 */
export function preventDialogClosing(host: Element, mustStayOpen: () => boolean): void {
  afterNextRender(() => {
    const modal = host.closest('ion-modal');
    if (!modal) return;
    const { canDismiss } = modal;
    modal.canDismiss = (data, role) => {
      if (role !== 'done' && role !== 'replaced' && mustStayOpen()) return Promise.resolve(false);
      return typeof canDismiss === 'function' ? canDismiss(data, role) : Promise.resolve(canDismiss);
    };
  });
}
