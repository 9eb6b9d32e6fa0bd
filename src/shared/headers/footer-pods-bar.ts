import { afterRenderEffect, Component, computed, ElementRef, inject } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { Pods } from '../../navigation/pods';
import { Whereabouts } from '../../navigation/whereabouts';
import { Menu } from '../../services/menu';
import { LocalNumberPipe } from '../local-number';
import { ui } from '../ui';

/** The user's favourite pods, at the foot of every pod's first screen. */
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
                [attr.aria-current]="whereabouts.isOpen(pod) ? 'page' : null"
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
    /* All alike, but none narrower than its longest word. */
    nav {
      display: grid;
      /* Enlarged letters may need more than the column of the cards above. */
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
    /* The bar cuts what stands out of it. */
    button:focus-visible {
      outline-offset: -3px;
    }
    [aria-current] {
      color: var(--ion-color-primary);
      /* Bolder, but no wider. */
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
    /* Takes no room beside the icon, but above the name as much as large letters need. */
    ion-badge {
      place-self: start;
      margin: -6px -100px 0 14px;
    }
    .footer-title {
      font-size: max(11px, min(0.6875rem, 2.8vw));
      letter-spacing: -0.02em;
      line-height: 1.1;
      overflow-wrap: normal;
    }
    /* Narrow phones have no room for equal ones: two words need more than one. */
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
  protected readonly whereabouts = inject(Whereabouts);

  constructor() {
    const host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    const middle = (element: Element) => {
      const { left, right } = element.getBoundingClientRect();
      return (left + right) / 2;
    };
    const open = computed(() => this.menu.favoritePods().findIndex((pod) => this.whereabouts.isOpen(pod)));
    // With large letters, not all of them fit.
    afterRenderEffect(() => {
      if (open() < 0) return;
      requestAnimationFrame(() => {
        const current = host.querySelector('[aria-current]');
        const bar = current?.parentElement;
        if (bar) bar.scrollLeft += middle(current) - middle(bar);
      });
    });
  }
}
