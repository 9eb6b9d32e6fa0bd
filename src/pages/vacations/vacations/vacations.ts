import { inject } from '@angular/core';
import { firstValueFrom } from 'rxjs';
import { type Entry, screen } from '../../../navigation/page-registry';
import { ReportingLine } from '../../../services/reporting-line';
import { Rights } from '../../../services/rights';

/**
 * Users who decide on vacation requests get tabs for them next to their own vacations. A notification about such a
 * request opens its tab first.
 */
export const Vacations: Entry = async ({ userId }) => {
  const [reportingLine, rights] = [inject(ReportingLine), inject(Rights)];
  const hasUserForManager = await firstValueFrom(reportingLine.isUserManager());
  const isGeneralFeriasManager = await firstValueFrom(rights.getBasicOperation('MANAGER_ERP_FERIAS_ALL'));
  const isAsked = hasUserForManager && (await firstValueFrom(reportingLine.leads(userId)));
  return hasUserForManager || isGeneralFeriasManager
    ? screen('VacationsTabsPage', { hasUserForManager, isGeneralFeriasManager, isAsked })
    : screen('VacationsHomePage', { showFooter: true });
};
