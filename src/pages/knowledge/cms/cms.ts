import { Component, inject } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { addIcons } from 'ionicons';
import { folderOutline } from 'ionicons/icons';
import { Navigation } from '../../../navigation/navigation';
import { Api } from '../../../services/server/api';
import { FooterPodsBar } from '../../../shared/headers/footer-pods-bar';
import { PodHeader } from '../../../shared/headers/pod-header';
import { EmptyCard } from '../../../shared/lists/empty-card';
import { ListContent } from '../../../shared/lists/list-content';
import { PAGE_SIZE_FOR_ALL_ROWS, PagedList } from '../../../shared/lists/paged-list';
import { ui } from '../../../shared/ui';
import { DocumentRow } from '../document-row';
import type { CmsFolderTO } from '../records';

addIcons({ folderOutline });

/** The top-level folders of the document library. */
@Component({
  selector: 'page-cms',
  imports: [ui, DocumentRow, EmptyCard, FooterPodsBar, ListContent, PodHeader, TranslatePipe],
  template: `
    <app-pod-header page="Cms" />
    <app-list-content [list]="folders">
      <ion-list class="card">
        <ng-container *row="let folder of folders">
          <!-- Standard folders, such as the personal folder, have a Portuguese name, which the app translates. -->
          <app-document-row
            [document]="folder"
            [displayName]="folder.name | translate"
            (click)="openFolder(folder)"
          >
            @if (folder.description) {
              <p>{{ folder.description | translate }}</p>
            }
            @if (folder.workGroupTO; as group) {
              <p class="group">{{ 'Grupo' | translate }}: {{ group.name }}</p>
            }
          </app-document-row>
        </ng-container>
      </ion-list>
      <app-empty-card icon="folder-outline" heading="Não há Documentos" />
    </app-list-content>
    <app-footer-pods-bar />
  `,
  styles: '.group { color: var(--ion-color-primary) }',
})
export class Cms {
  private readonly api = inject(Api);
  private readonly navigation = inject(Navigation);

  protected readonly folders = new PagedList<CmsFolderTO>(PAGE_SIZE_FOR_ALL_ROWS, () =>
    this.api.get('/document/listFolder', { idFolder: 0 }),
  );

  protected openFolder({ id }: CmsFolderTO): void {
    void this.navigation.push('CmsDetail', { id });
  }
}
