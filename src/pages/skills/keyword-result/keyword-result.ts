import { Component, inject, input } from '@angular/core';
import { rxResource } from '@angular/core/rxjs-interop';
import { map } from 'rxjs';
import { type ContentKind, TargetRouter } from '../../../navigation/target-router';
import type { KeywordTO } from '../../../records/records';
import { Api, path } from '../../../services/server/api';
import { ContentTypeIcon } from '../../../shared/content-type-icon';
import { DetailHeader } from '../../../shared/headers/detail-header';
import { LoadStatus } from '../../../shared/lists/load-status';
import { SpanHtml } from '../../../shared/text/span-html';
import { ui } from '../../../shared/ui';
import type { KeywordContentTO, KeywordContentType } from '../records';

/**
 * Finds the kind of content for the server's type names, such as "entity.NewsItem". The first entry whose text is part
 * of the type name applies.
 */
const contentKindsByTypeName: [typeNamePart: string, kind: ContentKind][] = [
  ['Nuvra', 'nuvra'],
  ['News', 'news'],
  ['Video', 'video'],
  ['ContentFile', 'folder'],
  ['Poll', 'poll'],
  ['Event', 'event'],
  ['WikiPage', 'wiki'],
  ['BlogPost', 'blogPost'],
];

/** The newest articles, videos or other content with a certain keyword. */
@Component({
  selector: 'page-keyword-result',
  imports: [ui, DetailHeader, ContentTypeIcon, LoadStatus, SpanHtml],
  template: `
    <app-detail-header heading="Detalhes" />
    <ion-content>
      <ion-list-header>#{{ selectedKeyWord().name }}</ion-list-header>
      @if (contents.hasValue()) {
        <ion-list class="card">
          @for (content of contents.value(); track $index) {
            <ion-item lines="inset" [button]="!!findContentKind(content)" (click)="openContent(content)">
              @if (getContentPictureAddress(content); as address) {
                <ion-thumbnail slot="start"><img [src]="address" alt="" loading="lazy" /></ion-thumbnail>
              }
              <ion-label class="ion-text-wrap">
                <p>{{ content.preTitle }}</p>
                <spanHTML [code]="content.title" />
              </ion-label>
              <app-kind-icon slot="end" [contentType]="content.podType" />
            </ion-item>
          }
        </ion-list>
      } @else {
        <app-load-status [resource]="contents" />
      }
    </ion-content>
  `,
  styles: `
    p {
      color: var(--ion-color-primary);
    }
    /* A tap on a link in the title opens the row's content, not the link. */
    spanHTML {
      font-weight: 600;
      pointer-events: none;
    }
    img {
      height: 100%;
      border-radius: 6px;
      object-fit: cover;
    }
  `,
})
export class KeywordResult {
  readonly selectedKeyWord = input.required<KeywordTO & { podType?: KeywordContentType }>();

  private readonly api = inject(Api);
  private readonly targetRouter = inject(TargetRouter);

  protected readonly contents = rxResource({
    params: () => this.selectedKeyWord(),
    stream: ({ params: { id, podType = '' } }) =>
      this.api
        .get<{ contents?: KeywordContentTO[] }>(path`/keyword/${id}/list/${podType}`, {
          start: 0,
          length: 10,
        })
        .pipe(map(({ contents }) => contents ?? [])),
  });

  protected getContentPictureAddress({ imageBanner, podType }: KeywordContentTO): string | undefined {
    return imageBanner ?? (podType === 'cms' ? 'assets/img/folder.jpg' : undefined);
  }

  protected findContentKind({ resourceType = '' }: KeywordContentTO): ContentKind | undefined {
    return contentKindsByTypeName.find(([typeNamePart]) => resourceType.indexOf(typeNamePart) > 0)?.[1];
  }

  protected openContent(content: KeywordContentTO): void {
    const kind = this.findContentKind(content);
    if (kind) void this.targetRouter.openContent(kind, content.id);
  }
}
