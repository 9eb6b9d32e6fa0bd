import { afterRenderEffect, Component, computed, ElementRef, inject } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { CurrentPod } from '../../navigation/current-pod';
import { Pods } from '../../navigation/pods';
import { Menu } from '../../services/menu';
import { LocalNumberPipe } from '../local-number';
import { ui } from '../ui';

/** A bar at the bottom of a page with the user's favourite menu entries. */
@Component({
  selector: 'app-footer-pods-bar',
  imports: [ui, LocalNumberPipe, TranslatePipe],
  template: `
    @if (menu.favoritePods().length) {
      <ion-footer>
        <ion-toolbar>
          <nav [attr.aria-label]="'Favoritos' | translate">
            @for (pod of menu.favoritePods(); track $index) {
              <button
                type="button"
                [attr.aria-current]="currentPod.isCurrentMenuEntry(pod) ? 'page' : null"
                (click)="pods.openPage(pod)"
              >
                <span class="icon">
                  <i class="fa {{ pod.type?.icon }}" aria-hidden="true"></i>
                  @if (pod.unread) {
                    <ion-badge class="count">{{ pod.unread | localNumber }}</ion-badge>
                    <span class="visually-hidden">
                      {{ (pod.unread === 1 ? pod.unreadMessage : pod.unreadsMessage) || '' | translate }}
                    </span>
                  }
                </span>
                <span class="footer-title">{{ pod.title | translate }}</span>
              </button>
            }
          </nav>
        </ion-toolbar>
      </ion-footer>
    }
  `,
  styles: `
    :host {
      display: contents;
    }
    ion-toolbar {
      --padding-start: 4px;
      --padding-end: 4px;
      --padding-top: 0;
      --padding-bottom: 0;
    }
    /* All buttons have the same width, but none is narrower than its longest word. */
    nav {
      display: grid;
      /* With large text, the bar may be wider than the cards above it. */
      width: fit-content;
      min-width: min(100%, var(--column));
      max-width: 100%;
      margin: auto;
      grid-auto-flow: column;
      grid-auto-columns: minmax(min-content, 1fr);
      overflow-x: auto;
    }
    button {
      padding: 8px 2px;
      display: grid;
      align-content: start;
      justify-items: center;
      gap: 4px;
      color: var(--muted);
    }
    /* The bar would cut off an outline around the button, so the outline is inside. */
    button:focus-visible {
      outline-offset: -3px;
    }
    [aria-current] {
      color: var(--ion-color-primary);
      /* Looks bold without making the text wider. */
      -webkit-text-stroke: 0.4px;
    }
    .icon {
      display: grid;
      font-size: min(1.25rem, 6vw);
      min-height: 1.1em;
    }
    .icon > * {
      grid-area: 1 / 1;
    }
    /* The negative margin keeps the badge from making the button wider. */
    ion-badge {
      place-self: start;
      margin: -6px -100px 0 17px;
      box-shadow: 0 0 0 2px var(--ion-toolbar-background);
    }
    .footer-title {
      font-size: max(11px, min(0.6875rem, 2.8vw));
      letter-spacing: -0.02em;
      line-height: 1.1;
      overflow-wrap: normal;
    }
    /* Narrow phones have no room for buttons of equal width. */
    @media (max-width: 375px) {
      nav {
        grid-auto-columns: min-content;
        justify-content: space-between;
      }
      button {
        padding-inline: 1px;
      }
      .footer-title {
        letter-spacing: -0.045em;
      }
    }
  `,
})
export class FooterPodsBar {
  protected readonly menu = inject(Menu);
  protected readonly pods = inject(Pods);
  protected readonly currentPod = inject(CurrentPod);

  constructor() {
    const host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    const getMiddle = (element: Element) => {
      const { left, right } = element.getBoundingClientRect();
      return (left + right) / 2;
    };
    const openPodIndex = computed(() =>
      this.menu.favoritePods().findIndex((pod) => this.currentPod.isCurrentMenuEntry(pod)),
    );
    // If the buttons don't all fit into the bar, the bar scrolls to the button of the current page.
    afterRenderEffect(() => {
      if (openPodIndex() < 0) return;
      requestAnimationFrame(() => {
        const current = host.querySelector('[aria-current]');
        const bar = current?.parentElement;
        if (bar) bar.scrollLeft += getMiddle(current) - getMiddle(bar);
      });
    });
  }
}
