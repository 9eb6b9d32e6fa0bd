import { onReturnToPage } from '../refresh-triggers';
import type { PagedList } from './paged-list';

/**
 * Refreshes the list when the user returns to its page. For lists that mark new rows until the user has opened them, and
 * for lists whose newest rows the user may have opened from a notification.
 */
export function refreshListWhenUserReturns(list: Pick<PagedList<unknown>, 'refresh' | 'state'>): void {
  onReturnToPage(() => list.state() !== 'loading' && list.refresh());
}
