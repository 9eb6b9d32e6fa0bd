import { Component, input } from '@angular/core';
import { addIcons } from 'ionicons';
import { fileTrayOutline } from 'ionicons/icons';
import { EmptyCard } from '../lists/empty-card';
import { LoadFailed } from '../lists/load-failed';
import { LoadingShape } from '../lists/loading-shape';
import { RetryNote } from '../lists/retry-note';
import type { Detail } from './detail';

addIcons({ fileTrayOutline });

/** The loading indicator and the error messages of a detail page. */
@Component({
  selector: 'app-detail-status',
  imports: [EmptyCard, LoadFailed, LoadingShape, RetryNote],
  template: `
    @if (detail().isGone()) {
      <app-empty-card [icon]="icon()" [heading]="notFoundHeading()" />
    } @else if (!detail().record()) {
      @if (detail().isLoading()) {
        <app-loading-shape shape="article" />
      } @else if (detail().error()) {
        <app-load-failed [heading]="errorHeading()" (retry)="detail().reload()" />
      }
    } @else if (detail().error()) {
      <app-retry-note phrase="Não foi possível atualizar" (retry)="detail().reload()" />
    }
  `,
  host: { '[class.noted]': '!!detail().record() && !!detail().error()' },
})
export class DetailStatus {
  readonly detail =
    input.required<Pick<Detail<{ id: number }>, 'isGone' | 'record' | 'isLoading' | 'error' | 'reload'>>();
  /** The heading if the record was deleted or never existed. */
  readonly notFoundHeading = input('Este conteúdo não existe mais');
  readonly errorHeading = input('Não foi possível carregar');
  readonly icon = input('file-tray-outline');
}
