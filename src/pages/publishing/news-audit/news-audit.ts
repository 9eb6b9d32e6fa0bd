import { Component, input } from '@angular/core';
import { ReadAudit } from '../../../shared/audit/read-audit';
import type { NewsTO } from '../records';

/** Shows news managers which users have read a news article. */
@Component({
  selector: 'page-news-audit',
  imports: [ReadAudit],
  template: '<app-read-audit resourceType="news" [id]="selectedNews().id" />',
})
export class NewsAuditPage {
  readonly selectedNews = input.required<NewsTO>();
}
