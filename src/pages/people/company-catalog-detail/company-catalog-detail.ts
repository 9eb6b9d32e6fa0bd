import { Component, computed, inject, input } from '@angular/core';
import { rxResource } from '@angular/core/rxjs-interop';
import { TranslatePipe } from '@ngx-translate/core';
import { addIcons } from 'ionicons';
import { globeOutline } from 'ionicons/icons';
import { map, type Observable } from 'rxjs';
import { completeTypedWebAddress, ExternalBrowser } from '../../../platform/browser';
import type { CompanyDepartmentTO, CompanyTO } from '../../../records/records';
import { Api, path } from '../../../services/server/api';
import { DetailHeader } from '../../../shared/headers/detail-header';
import { InfiniteScrollLoader } from '../../../shared/lists/infinite-scroll-loader';
import { ListStatus } from '../../../shared/lists/list-status';
import { LoadStatus } from '../../../shared/lists/load-status';
import { PagedList } from '../../../shared/lists/paged-list';
import { SpanHtml } from '../../../shared/text/span-html';
import { ui } from '../../../shared/ui';

addIcons({ globeOutline });

/** A company with its description, website and units. */
@Component({
  selector: 'page-company-catalog-detail',
  imports: [ui, DetailHeader, InfiniteScrollLoader, ListStatus, LoadStatus, SpanHtml, TranslatePipe],
  templateUrl: './company-catalog-detail.html',
  styleUrl: './company-catalog-detail.scss',
})
export class CompanyCatalogDetailPage {
  private readonly api = inject(Api);
  protected readonly externalBrowser = inject(ExternalBrowser);

  readonly selectedCompany = input.required<CompanyTO>();

  protected readonly company = rxResource({
    params: () => this.selectedCompany().id,
    stream: ({ params: id }) => this.api.getOrFailIfMissing<CompanyTO>(path`/company/${id}`),
  });
  protected readonly companyWebsiteUrl = computed(() => {
    const address = this.company.hasValue() && completeTypedWebAddress(this.company.value().webSite);
    return address ? new URL(address) : undefined;
  });
  protected readonly units = new PagedList(10, (pageNumber, pagesize) =>
    this.loadCompanyUnits({ pageNumber, pagesize }),
  );

  private loadCompanyUnits(paging: {
    pageNumber: number;
    pagesize: number;
  }): Observable<CompanyDepartmentTO[]> {
    return this.api
      .get<{ data?: { list?: CompanyDepartmentTO[] } }>(
        path`/company/list/departments/${this.selectedCompany().id}`,
        paging,
      )
      .pipe(map(({ data }) => data?.list ?? []));
  }
}
