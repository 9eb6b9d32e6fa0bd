import { Component, computed, inject, input, signal } from '@angular/core';
import { rxResource } from '@angular/core/rxjs-interop';
import { addIcons } from 'ionicons';
import { folderOpen } from 'ionicons/icons';
import { catchError, forkJoin, map, type Observable, of, switchMap } from 'rxjs';
import { Navigation } from '../../../navigation/navigation';
import { parseRecordId } from '../../../records/parse-id';
import type { WorkGroupTO } from '../../../records/records';
import { Api, path } from '../../../services/server/api';
import { isNotFoundError } from '../../../services/server/server-errors';
import { DetailHeader } from '../../../shared/headers/detail-header';
import { PodHeader } from '../../../shared/headers/pod-header';
import { EmptyCard } from '../../../shared/lists/empty-card';
import { ListContent } from '../../../shared/lists/list-content';
import { PAGE_SIZE_FOR_ALL_ROWS, PagedList } from '../../../shared/lists/paged-list';
import { ui } from '../../../shared/ui';
import { DocumentRow } from '../document-row';
import type { CmsFileTO, CmsFolderTO } from '../records';

addIcons({ folderOpen });

type FolderEntry = { folder: CmsFolderTO } | { file: CmsFileTO };

/** The subfolders and documents of a folder. The folder is in the document library or belongs to a work group. */
@Component({
  selector: 'page-cms-detail',
  imports: [ui, DetailHeader, DocumentRow, EmptyCard, ListContent, PodHeader],
  template: `
    @if (groupId()) {
      <app-pod-header page="Cms" [heading]="folderTitle()" />
    } @else {
      <app-detail-header [heading]="folderTitle()" />
    }
    <app-list-content [list]="entries">
      <ion-list class="card">
        <ng-container *row="let entry of entries">
          @if ('folder' in entry) {
            <app-document-row [document]="entry.folder" (click)="openFolder(entry.folder)">
              <p>{{ entry.folder.description }}</p>
            </app-document-row>
          } @else {
            <app-document-row [document]="entry.file" (click)="openDocument(entry.file)" />
          }
        </ng-container>
      </ion-list>
      <app-empty-card
        icon="folder-open"
        [heading]="isFolderNotFound() ? 'A pasta não existe mais' : 'A pasta está vazia'"
      />
    </app-list-content>
  `,
})
export class CmsDetail {
  /** The id of the folder. If it is missing or 0, the page shows the folder of the work group. */
  readonly id = input<number | string>();
  readonly workGroupId = input<number | string | null>();

  private readonly api = inject(Api);
  private readonly navigation = inject(Navigation);

  protected readonly groupId = computed(() => parseRecordId(this.workGroupId()) || undefined);
  private readonly group = rxResource({
    params: () => this.groupId(),
    stream: ({ params: id }) => this.api.get<WorkGroupTO>(path`/group/workGroup/${id}`),
  });
  private readonly openedFolder = signal<CmsFolderTO | undefined>(undefined);
  protected readonly folderTitle = computed(() => {
    const name = this.openedFolder()?.name || (this.group.hasValue() && this.group.value().name);
    return name || (this.isFolderNotFound() || this.entries.state() === 'failed' ? 'Documentos' : ' ');
  });

  private readonly isFolderDeleted = signal(false);
  protected readonly isFolderNotFound = computed(
    () => this.isFolderDeleted() || !(parseRecordId(this.id()) || this.groupId()),
  );
  protected readonly entries = new PagedList<FolderEntry>(
    PAGE_SIZE_FOR_ALL_ROWS,
    () => this.findFolderId().pipe(switchMap((id) => (id ? this.loadFolderEntries(id) : of([])))),
    { key: (entry) => ('folder' in entry ? `folder ${entry.folder.id}` : `file ${entry.file.id}`) },
  );

  protected openFolder({ id }: CmsFolderTO): void {
    void this.navigation.push('CmsDetail', { id });
  }

  protected openDocument(cmsFile: CmsFileTO): void {
    void this.navigation.push('CmsFileDetail', { cmsFile });
  }

  /** Returns the id of the folder, or undefined if the work group has no folder yet. */
  private findFolderId(): Observable<number | undefined> {
    const [id, groupId] = [parseRecordId(this.id()), this.groupId()];
    if (id || !groupId) return of(id);
    return this.api
      .getList<{ folderId: number }>(path`/document/folder/group/${groupId}`)
      .pipe(map((folders) => folders?.[0]?.folderId));
  }

  private loadFolderEntries(folderId: number): Observable<FolderEntry[]> {
    return forkJoin([
      this.api.get<CmsFolderTO>(path`/document/${folderId}`),
      this.api.getList<CmsFolderTO>('/document/listFolder', { idFolder: folderId }),
      this.api.getList<CmsFileTO>('/document/listFile', { idFolder: folderId }),
    ]).pipe(
      map(([opened, folders, files]) => {
        this.openedFolder.set(opened);
        return [...folders.map((folder) => ({ folder })), ...files.map((file) => ({ file }))];
      }),
      catchError((error: unknown) => {
        if (!isNotFoundError(error)) throw error;
        this.isFolderDeleted.set(true);
        return of([]);
      }),
    );
  }
}
