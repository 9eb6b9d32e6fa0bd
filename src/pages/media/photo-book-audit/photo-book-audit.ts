import { Component, input } from '@angular/core';
import { ReadAudit } from '../../../shared/audit/read-audit';
import type { PhotoBookTO } from '../records';

/** Shows managers which people have opened an album. */
@Component({
  selector: 'page-photo-book-audit',
  imports: [ReadAudit],
  template: '<app-read-audit resourceType="PhotoBook" [id]="selectedPhotoBook().id" />',
})
export class PhotoBookAuditPage {
  readonly selectedPhotoBook = input.required<PhotoBookTO>();
}
