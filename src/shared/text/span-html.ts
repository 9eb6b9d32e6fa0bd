import { afterRenderEffect, Component, computed, ElementRef, inject, input } from '@angular/core';
import { DomSanitizer } from '@angular/platform-browser';
import { Navigation } from '../../navigation/navigation';
import { TargetRouter } from '../../navigation/target-router';
import { markupOf, safeHtml } from './safe-html';

/** The beginning of a longer text: the class that newer texts use takes the place of the click attribute. */
const shortenText = (html: string): string =>
  html.replace(
    /(?<!\s)\s*(\s)ng-click=(?:"[^"]*?lightbox\((\d+)\)[^"]*"|'[^']*?lightbox\((\d+)\)[^']*').*/g,
    (_, space, a, b) => `${space}class="more-description ${a ?? b}"> ...Leia Mais</span>`,
  );

/** What leads somewhere without being a link. */
const TAPPED = '.hashtag, .directory-mention, .more-description';

/** Scrolls to the part of the text that an entry of its table of contents names. */
function showPlace(text: HTMLElement, name: string): void {
  const places = [...text.querySelectorAll('[id], a[name]')];
  places
    .find((place) => [place.id, place.getAttribute('name') ?? ''].some((id) => id && encodeURI(id) === name))
    ?.scrollIntoView({ behavior: 'smooth' });
}

/** Shows rich text from the server; taps on hashtags, mentions, "Leia Mais" and links into the app open screens. */
@Component({
  selector: 'spanHTML',
  template: '<div class="activity-description" [innerHTML]="description()"></div>',
  host: { '(click)': 'catchTaps($event)', '(keydown.enter)': 'catchTaps($event)' },
  styles: `
    :host {
      display: block;
      contain: paint;
      overflow-wrap: anywhere;
    }
    :host ::ng-deep {
      .activity-description > :first-child {
        margin-top: 0;
      }
      .activity-description > :last-child {
        margin-bottom: 0;
      }
      .hashtag,
      .directory-mention {
        color: var(--ion-color-primary-shade);
        font-weight: 500;
        cursor: pointer;
      }
      .more-description {
        color: var(--ion-color-primary);
        cursor: pointer;
      }
      /* Editors and other pages leave widths of their own. */
      .activity-description :not(td, th, tr, tbody, thead) {
        max-width: 100% !important;
        min-width: 0 !important;
        box-sizing: border-box;
      }
      :is([style*='line-height'], [style*='font:']) {
        line-height: inherit !important;
      }
      /* To the left of its box nobody can scroll. */
      :is([style*='margin-left:-'], [style*='margin-left: -']) {
        margin-left: 0 !important;
      }
      [style*='height']:not(img, video, td, th, tr) {
        height: auto !important;
        max-height: none !important;
      }
      @media (max-width: 599px) {
        [style*='margin'] {
          margin-inline: 0 !important;
        }
        [style*='padding']:not(td, th, ul, ol) {
          padding-inline: 0 !important;
        }
        :is(ul, ol)[style*='padding'] {
          padding-inline-start: 3ch !important;
        }
        /* It belongs to a margin that is gone. */
        [style*='text-indent'] {
          text-indent: 0 !important;
        }
      }
      img {
        height: auto !important;
      }
      /* What does not fit would be cut off. */
      [style*='nowrap']:not(td, th) {
        white-space: normal !important;
      }
      blockquote {
        margin-inline: 0;
        padding-inline-start: 14px;
        border-inline-start: 3px solid var(--ion-color-primary);
      }
      pre {
        white-space: pre-wrap;
      }
    }
  `,
})
export class SpanHtml {
  readonly code = input<string | null>();

  private readonly navigation = inject(Navigation);
  private readonly targets = inject(TargetRouter);
  private readonly sanitizer = inject(DomSanitizer);

  protected readonly description = computed(() =>
    // The framework's own cleaning would also take inline styles away.
    this.sanitizer.bypassSecurityTrustHtml(safeHtml(shortenText(markupOf(this.code() ?? '')))),
  );

  constructor() {
    const host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    afterRenderEffect(() => {
      this.description();
      for (const word of host.querySelectorAll(TAPPED)) {
        word.setAttribute('role', 'link');
        word.setAttribute('tabindex', '0');
      }
    });
  }

  protected catchTaps(event: Event): void {
    // The tap may have met a bold or slanted part of it.
    const tapped = event.target as HTMLAnchorElement;
    const {
      classList,
      textContent,
      href = '',
    } = tapped.closest<HTMLAnchorElement>(`${TAPPED}, .wikipage`) ?? tapped;
    const id = classList.item(1);
    const opened = [
      classList.contains('hashtag') &&
        this.navigation.push('SearchPage', { searchTerm: textContent?.slice(1) }),
      classList.contains('directory-mention') && this.targets.open('user', id),
      classList.contains('more-description') && this.targets.open('nuvra', id),
      classList.contains('wikipage') && this.targets.openPageLink(href),
    ];
    if (opened.some(Boolean)) {
      event.stopPropagation();
      event.preventDefault();
      return;
    }
    const link = (event.target as Element).closest<HTMLAnchorElement>('a[href]');
    if (!link) return;
    // The browser follows the link; what the text stands in must not open as well.
    event.stopPropagation();
    if (!link.getAttribute('href')?.startsWith('#')) return;
    // What is in the app already needs no window of its own.
    event.preventDefault();
    if (link.hash.startsWith('#/')) void this.targets.openPageLink(link.hash);
    else showPlace(event.currentTarget as HTMLElement, link.hash.slice(1));
  }
}
