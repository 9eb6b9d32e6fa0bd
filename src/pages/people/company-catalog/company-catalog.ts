import { Component, inject } from '@angular/core';
import { Navigation } from '../../../navigation/navigation';
import type { CompanyTO } from '../../../records/records';
import { Api } from '../../../services/server/api';
import { PodHeader } from '../../../shared/headers/pod-header';
import { ListContent } from '../../../shared/lists/list-content';
import { PagedList } from '../../../shared/lists/paged-list';
import { ui } from '../../../shared/ui';

/** All companies of the organisation. A tap opens their details. */
@Component({
  selector: 'page-company-catalog',
  imports: [ui, ListContent, PodHeader],
  templateUrl: './company-catalog.html',
  styleUrl: './company-catalog.scss',
})
export class CompanyCatalog {
  private readonly api = inject(Api);
  private readonly navigation = inject(Navigation);

  protected readonly companies = new PagedList<CompanyTO>(10, (pageNumber, pagesize) =>
    this.api.get('/company/list/wikiPod', { pageNumber, pagesize, name: '' }),
  );

  protected openCompany(selectedCompany: CompanyTO): void {
    void this.navigation.push('CompanyCatalogDetailPage', { selectedCompany });
  }
}
