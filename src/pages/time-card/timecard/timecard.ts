import { inject } from '@angular/core';
import { type Entry, screen } from '../../../navigation/page-registry';
import { Tenant } from '../../../services/tenant';

/** Where people ask for allowances, their requests stand beside the time card. */
export const TimeCard: Entry = async () => {
  const configuration = await inject(Tenant).getCachedConfiguration();
  return screen(configuration?.abonoControlInTimecard ? 'TimeCardTabs' : 'TimeCardHome');
};
