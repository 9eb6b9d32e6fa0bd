import { inject } from '@angular/core';
import { firstValueFrom } from 'rxjs';
import { type PageChooser, toPageWithParams } from '../../../navigation/page-registry';
import { Permissions } from '../../../services/permissions';
import { ReportingLine } from '../../../services/reporting-line';

/**
 * Chooses the first page for vacations. Users who decide on vacation requests see tabs, all other users only see their
 * own vacations.
 */
export const Vacations: PageChooser = async ({ userId }) => {
  const [reportingLine, rights] = [inject(ReportingLine), inject(Permissions)];
  const hasUserForManager = await firstValueFrom(reportingLine.isUserManager());
  const isGeneralFeriasManager = await firstValueFrom(rights.getBasicOperation('MANAGER_ERP_FERIAS_ALL'));
  const isAsked = hasUserForManager && (await firstValueFrom(reportingLine.isSignedInUserManagerOf(userId)));
  return hasUserForManager || isGeneralFeriasManager
    ? toPageWithParams('VacationsTabsPage', { hasUserForManager, isGeneralFeriasManager, isAsked })
    : toPageWithParams('VacationsHomePage', { showFooter: true });
};
