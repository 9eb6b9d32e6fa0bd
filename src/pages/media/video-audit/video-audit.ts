import { Component, input } from '@angular/core';
import { ReadAudit } from '../../../shared/audit/read-audit';
import type { VideoTO } from '../records';

/** Shows managers which people have watched a video. */
@Component({
  selector: 'page-video-audit',
  imports: [ReadAudit],
  template:
    '<app-read-audit resourceType="video" readersHeading="Visualização do vídeo" [id]="selectedVideoDetail().id" />',
})
export class VideoAuditPage {
  readonly selectedVideoDetail = input.required<VideoTO>();
}
