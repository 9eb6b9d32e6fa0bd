import { Component, inject, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { PhotoViewer } from '../../navigation/photo-viewer';
import type { FileTO } from '../../records/records';
import { LoadedPicture } from '../files/loaded-picture';
import { PictureSlider } from '../files/picture-slider';
import { SpanHtml } from '../text/span-html';

/**
 * An article with a picture, its title, its text and more pictures. The page can add elements inside:
 * - with `slot="media"`: above the picture
 * - with `slot="titles"`: below the title
 * - without a slot: above the text
 */
@Component({
  selector: 'app-article',
  imports: [LoadedPicture, PictureSlider, SpanHtml, TranslatePipe],
  template: `
    <article class="card">
      <ng-content select="[slot=media]" />
      @if (picture(); as address) {
        <button
          type="button"
          class="headline"
          [attr.aria-label]="'Foto' | translate"
          (click)="photoViewer.show({ address: headlinePicture.src, downloadAddress: address })"
        >
          <img #headlinePicture [src]="address" alt="" />
        </button>
      }
      <header>
        @if (preTitle(); as preTitle) {
          <p>{{ preTitle }}</p>
        }
        <h1>{{ heading() }}</h1>
        <ng-content select="[slot=titles]" />
      </header>
      <ng-content />
      @if (text(); as text) {
        <spanHTML class="text" [code]="text" />
      }
      @if (pictures()?.length) {
        <app-picture-slider [pictures]="pictures()!" />
      }
    </article>
  `,
  styleUrl: './article.scss',
})
export class Article {
  readonly picture = input<string>();
  readonly preTitle = input<string>();
  readonly heading = input<string>();
  /** The text as HTML. */
  readonly text = input<string>();
  readonly pictures = input<readonly FileTO[]>();

  protected readonly photoViewer = inject(PhotoViewer);
}
