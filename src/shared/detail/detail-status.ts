import { Component, input } from '@angular/core';
import { addIcons } from 'ionicons';
import { fileTrayOutline } from 'ionicons/icons';
import { EmptyCard } from '../lists/empty-card';
import { LoadFailed } from '../lists/load-failed';
import { LoadingShape } from '../lists/loading-shape';
import { RetryNote } from '../lists/retry-note';
import type { Detail } from './detail';

addIcons({ fileTrayOutline });

/**
 * Displays the loading state or the error of a `Detail` that has no record yet. If a later refresh fails, a note offers
 * to try again.
 */
@Component({
  selector: 'app-detail-status',
  imports: [EmptyCard, LoadFailed, LoadingShape, RetryNote],
  template: `
    @if (of().isGone()) {
      <app-empty-card [icon]="icon()" [heading]="gone()" />
    } @else if (!of().record()) {
      @if (of().isLoading()) {
        <app-loading-shape shape="article" />
      } @else if (of().error()) {
        <app-load-failed [heading]="failure()" (retry)="of().reload()" />
      }
    } @else if (of().error()) {
      <app-retry-note phrase="Não foi possível atualizar" (retry)="of().reload()" />
    }
  `,
  host: { '[class.noted]': '!!of().record() && !!of().error()' },
})
export class DetailStatus {
  readonly of =
    input.required<Pick<Detail<{ id: number }>, 'isGone' | 'record' | 'isLoading' | 'error' | 'reload'>>();
  /** The heading if the record was deleted or never existed. */
  readonly gone = input('Este conteúdo não existe mais');
  readonly failure = input('Não foi possível carregar');
  readonly icon = input('file-tray-outline');
}
