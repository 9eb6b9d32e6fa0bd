import { inject } from '@angular/core';
import { firstValueFrom } from 'rxjs';
import { type PageChooser, toPageWithParams } from '../../../navigation/page-registry';
import { ReportingLine } from '../../../services/reporting-line';
import { Tenant } from '../../../services/tenant';

/**
 * Chooses the first page of the time card. The page has tabs if the company allows requests about the time card. A
 * notification about a request opens the tab that contains the request.
 */
export const TimeCard: PageChooser = async ({ userId }) => {
  const reportingLine = inject(ReportingLine);
  const configuration = await inject(Tenant).getCachedConfiguration();
  if (!configuration?.abonoControlInTimecard) return toPageWithParams('TimeCardHome');
  const isRequesterManaged = await firstValueFrom(reportingLine.isSignedInUserManagerOf(userId));
  if (isRequesterManaged === undefined) return toPageWithParams('TimeCardTabs');
  return toPageWithParams('TimeCardTabs', {
    begin: isRequesterManaged ? 'TimeCardManagerRequestsPage' : 'TimeCardMyRequestsPage',
  });
};
