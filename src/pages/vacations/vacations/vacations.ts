import { inject } from '@angular/core';
import { firstValueFrom } from 'rxjs';
import { type Entry, screen } from '../../../navigation/page-registry';
import { ReportingLine } from '../../../services/reporting-line';
import { Rights } from '../../../services/rights';

/** Who decides on others' vacations has them beside the own ones. */
export const Vacations: Entry = async () => {
  const [line, rights] = [inject(ReportingLine), inject(Rights)];
  const hasUserForManager = await firstValueFrom(line.isUserManager());
  const isGeneralFeriasManager = await firstValueFrom(rights.getBasicOperation('MANAGER_ERP_FERIAS_ALL'));
  return hasUserForManager || isGeneralFeriasManager
    ? screen('VacationsTabsPage', { hasUserForManager, isGeneralFeriasManager })
    : screen('VacationsHomePage', { showFooter: true });
};
