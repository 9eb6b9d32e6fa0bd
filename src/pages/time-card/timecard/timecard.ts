import { inject } from '@angular/core';
import { firstValueFrom } from 'rxjs';
import { choosePage, type PageChooser } from '../../../navigation/page-registry';
import { ReportingLine } from '../../../services/reporting-line';
import { Tenant } from '../../../services/tenant';

/**
 * If the company allows requests about the time card, they are displayed in tabs next to it. A notification about a
 * request opens the tab with that request.
 */
export const TimeCard: PageChooser = async ({ userId }) => {
  const reportingLine = inject(ReportingLine);
  const configuration = await inject(Tenant).getCachedConfiguration();
  if (!configuration?.abonoControlInTimecard) return choosePage('TimeCardHome');
  const isRequesterManaged = await firstValueFrom(reportingLine.isManagerOf(userId));
  if (isRequesterManaged === undefined) return choosePage('TimeCardTabs');
  return choosePage('TimeCardTabs', {
    begin: isRequesterManaged ? 'TimeCardManagerRequestsPage' : 'TimeCardMyRequestsPage',
  });
};
