import { inject } from '@angular/core';
import { firstValueFrom } from 'rxjs';
import { type PageChooser, toPageWithParams } from '../../../navigation/page-registry';
import { Api } from '../../../services/server/api';
import type { WikiTO } from '../records';

/** Opens the home page of the wiki, or the list of all wiki pages if there is no home page. */
export const Wiki: PageChooser = async () => {
  const home = await firstValueFrom(inject(Api).get<WikiTO | null>('/wiki/home/list'));
  return home?.homeWiki
    ? toPageWithParams('WikiDetailPage', { id: home.id, showMenu: true })
    : toPageWithParams('WikiListPage');
};
