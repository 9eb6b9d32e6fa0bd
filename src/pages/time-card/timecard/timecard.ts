import { inject } from '@angular/core';
import { firstValueFrom } from 'rxjs';
import { type Entry, screen } from '../../../navigation/page-registry';
import { ReportingLine } from '../../../services/reporting-line';
import { Tenant } from '../../../services/tenant';

/** Where people ask for allowances, their requests stand beside the time card, and in front if a notice told of one. */
export const TimeCard: Entry = async ({ userId }) => {
  const line = inject(ReportingLine);
  const configuration = await inject(Tenant).getCachedConfiguration();
  if (!configuration?.abonoControlInTimecard) return screen('TimeCardHome');
  const isAsked = await firstValueFrom(line.leads(userId));
  if (isAsked === undefined) return screen('TimeCardTabs');
  return screen('TimeCardTabs', {
    begin: isAsked ? 'TimeCardManagerRequestsPage' : 'TimeCardMyRequestsPage',
  });
};
