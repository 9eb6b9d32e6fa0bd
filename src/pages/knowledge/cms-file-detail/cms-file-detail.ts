import { Component, inject, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { addIcons } from 'ionicons';
import { searchOutline, shareOutline } from 'ionicons/icons';
import { FileOpener } from '../../../navigation/file-opener';
import { Navigation } from '../../../navigation/navigation';
import { ShareSheet } from '../../../platform/share';
import type { SearchResultTO, UserTO } from '../../../records/records';
import { Busy } from '../../../services/overlays/busy';
import { Api, path } from '../../../services/server/api';
import { LocalDatePipe } from '../../../shared/dates/local-date';
import { Detail } from '../../../shared/detail/detail';
import { DetailStatus } from '../../../shared/detail/detail-status';
import { FactRow } from '../../../shared/fact-row';
import { DetailHeader } from '../../../shared/headers/detail-header';
import { KeywordBadge } from '../../../shared/keyword-badge';
import { PersonRow } from '../../../shared/people/person-row';
import { ui } from '../../../shared/ui';
import type { CmsFileTO } from '../records';

addIcons({ searchOutline, shareOutline });

/** The details of a document, with buttons to open and to share it. */
@Component({
  selector: 'page-cms-file-detail',
  imports: [ui, DetailHeader, DetailStatus, FactRow, KeywordBadge, LocalDatePipe, PersonRow, TranslatePipe],
  templateUrl: './cms-file-detail.html',
  styleUrl: './cms-file-detail.scss',
})
export class CmsFileDetail {
  readonly id = input<number | string>();
  /** The document from the previous page, displayed until the complete record has loaded. */
  readonly cmsFile = input<CmsFileTO | SearchResultTO>();

  private readonly api = inject(Api);
  private readonly busy = inject(Busy);
  protected readonly fileOpener = inject(FileOpener);
  private readonly navigation = inject(Navigation);
  private readonly shareSheet = inject(ShareSheet);

  protected readonly detail = new Detail<CmsFileTO>({
    id: () => this.id() || this.cmsFile()?.id,
    initialRecord: () => this.cmsFile(),
    load: (id) => this.api.get(path`/document/get/${id}`),
  });

  protected openProfile(selectedUser: UserTO): void {
    void this.navigation.push('DirectoryDetail', { selectedUser });
  }

  protected shareFile({ secureS3Url, name }: CmsFileTO): void {
    if (secureS3Url) void this.busy.run(this.shareSheet.shareFile(secureS3Url, name), 'Erro ao compartilhar');
  }
}
