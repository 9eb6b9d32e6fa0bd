import { Component, inject, input } from '@angular/core';
import { addIcons } from 'ionicons';
import { linkOutline } from 'ionicons/icons';
import { TargetRouter } from '../../../navigation/target-router';
import { ui } from '../../../shared/ui';
import type { NuvraLinkTO } from '../records';

addIcons({ linkOutline });

/** The preview of a link in a post. A tap opens the link. */
@Component({
  selector: 'app-post-link',
  imports: [ui],
  template: `
    <button type="button" (click)="targets.openLink(link())">
      @if (link().thumbName !== undefined) {
        <img
          [src]="link().thumbName || 'assets/img/loading-icon-big.gif'"
          alt=""
          loading="lazy"
          decoding="async"
        />
      }
      <span>
        <strong>{{ link().title }}</strong>
        <span class="description">{{ link().description }}</span>
        @if (link().thumbName === undefined) {
          <span class="address"><ion-icon name="link-outline" aria-hidden="true" />{{ link().url }}</span>
        }
      </span>
    </button>
  `,
  styles: `
    button {
      display: flex;
      width: calc(100% - 32px);
      margin: 4px 16px 8px;
      border: 1px solid var(--ion-border-color);
      border-radius: var(--radius-inner);
      overflow: hidden;
      background: var(--ion-color-light-tint);
      color: var(--muted);
      font-size: 0.875rem;
      text-align: start;
    }
    img {
      flex: none;
      width: 34%;
      max-width: 200px;
      min-height: 112px;
      object-fit: cover;
    }
    button > span {
      align-self: center;
      min-width: 0;
      padding: 12px 14px;
      overflow-wrap: anywhere;
    }
    strong {
      display: block;
      margin-bottom: 2px;
      color: var(--ion-text-color);
      font-weight: 600;
    }
    .description {
      display: -webkit-box;
      -webkit-box-orient: vertical;
      -webkit-line-clamp: 3;
      overflow: hidden;
    }
    .address {
      display: flex;
      align-items: center;
      gap: 6px;
      margin-top: 6px;
      color: var(--ion-color-primary);
      text-transform: lowercase;
    }
    ion-icon {
      flex: none;
    }
  `,
})
export class PostLink {
  readonly link = input.required<NuvraLinkTO>();
  protected readonly targets = inject(TargetRouter);
}
