import { Component, inject, input } from '@angular/core';
import { rxResource } from '@angular/core/rxjs-interop';
import { TranslatePipe } from '@ngx-translate/core';
import { map } from 'rxjs';
import { Navigation } from '../../navigation/navigation';
import type { AuditPointTO, AuditReaderTO } from '../../records/records';
import { Api, path } from '../../services/server/api';
import { LocalDatePipe } from '../dates/local-date';
import { DetailHeader } from '../headers/detail-header';
import { InfiniteScrollLoader } from '../lists/infinite-scroll-loader';
import { ListStatus } from '../lists/list-status';
import { LoadStatus } from '../lists/load-status';
import { PagedList } from '../lists/paged-list';
import { ui } from '../ui';
import { AuditLineChart } from './audit-line-chart';

/**
 * The content of a page that shows who has read an article, and how often the article was read each day:
 *
 *     <app-read-audit resourceType="news" [id]="news.id" />
 */
@Component({
  selector: 'app-read-audit',
  imports: [
    ui,
    AuditLineChart,
    DetailHeader,
    InfiniteScrollLoader,
    ListStatus,
    LoadStatus,
    LocalDatePipe,
    TranslatePipe,
  ],
  template: `
    <app-detail-header heading="Auditoria" />
    <ion-content>
      <ion-refresher slot="fixed" (ionRefresh)="readers.reload($event.target)">
        <ion-refresher-content />
      </ion-refresher>
      <section class="card chart">
        <app-load-status [resource]="points" />
        @if (points.hasValue()) {
          <app-audit-line-chart [points]="points.value()" />
        }
      </section>
      <section class="card">
        <ion-list-header>{{ readersHeading() | translate }}</ion-list-header>
        <ion-list>
          <ion-item
            *row="let reader of readers"
            button
            [detail]="false"
            (click)="navigation.push('DirectoryDetail', { selectedUser: reader })"
          >
            <ion-label class="ion-text-wrap">{{ reader.fullName }}</ion-label>
            <ion-note slot="end">{{ reader.regDate | localDate }}</ion-note>
          </ion-item>
        </ion-list>
        <app-list-status [list]="readers">
          <p>{{ 'Ninguém leu ainda' | translate }}</p>
        </app-list-status>
      </section>
      <app-infinite-scroll-loader [list]="readers" />
    </ion-content>
  `,
  styles: `
    :host {
      display: contents;
    }
    .chart {
      min-height: 200px;
      padding: 16px 12px 8px;
    }
    p {
      margin: 0;
      padding: 8px 16px 20px;
      color: var(--muted);
    }
  `,
})
export class ReadAudit {
  /** The server's name for the type of content, such as "news". */
  readonly resourceType = input.required<string>();
  readonly id = input.required<number>();
  readonly readersHeading = input('Leituras');

  private readonly api = inject(Api);
  protected readonly navigation = inject(Navigation);

  protected readonly points = rxResource({
    params: () => ({ id: this.id(), resourceType: this.resourceType() }),
    stream: ({ params: { id, resourceType } }) =>
      this.api.getList<AuditPointTO>(path`/audit/analytic/${id}`, { resourceType }),
  });
  protected readonly readers = new PagedList<AuditReaderTO>(
    10,
    (start, length) =>
      this.api
        .get<{ data?: { list?: AuditReaderTO[] } } | null>(path`/audit/report/${this.id()}`, {
          resourceType: this.resourceType(),
          start,
          length,
        })
        .pipe(map((response) => response?.data?.list ?? [])),
    // The list may contain a person several times.
    { key: ({ id, regDate }) => `${id} ${regDate}` },
  );
}
