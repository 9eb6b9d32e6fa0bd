import { afterRenderEffect, Component, computed, ElementRef, inject, input } from '@angular/core';
import { DomSanitizer } from '@angular/platform-browser';
import { Navigation } from '../../navigation/navigation';
import { TargetRouter } from '../../navigation/target-router';
import { replacePlayersByLinks } from './players';
import { convertPlainTextToHtml, toSafeHtml } from './safe-html';

/** Adds the link "Leia Mais" to older texts that the server has shortened. */
const addReadMoreLink = (html: string): string =>
  html.replace(
    /(?<!\s)\s*(\s)ng-click=(?:"[^"]*?lightbox\((\d+)\)[^"]*"|'[^']*?lightbox\((\d+)\)[^']*').*/g,
    (_, space, a, b) => `${space}class="more-description ${a ?? b}"> ...Leia Mais</span>`,
  );

/** Elements that open a page when tapped, although they are not links. */
const TAPPABLE_TEXT_PARTS_SELECTOR = '.hashtag, .directory-mention, .more-description';

/** Scrolls to a chapter after the user has tapped its link in the table of contents. */
function scrollToChapter(text: HTMLElement, chapterName: string): void {
  const places = [...text.querySelectorAll('[id], a[name]')];
  places
    .find((place) =>
      [place.id, place.getAttribute('name') ?? ''].some((id) => id && encodeURI(id) === chapterName),
    )
    ?.scrollIntoView({ behavior: 'smooth' });
}

/**
 * On iPhones, the text overlaps a floating picture that arrives later than the text. This function makes the browser lay
 * out the text again.
 */
function moveTextBesidePicture({ target }: Event): void {
  const floating = (target as HTMLElement).closest<HTMLElement>('[style*="float" i], img[align]');
  if (!floating) return;
  floating.style.shapeOutside = 'none';
  void floating.offsetWidth;
  floating.style.shapeOutside = '';
}

/** Displays HTML from the server. Tapping a hashtag, a mention or a link to the app opens a page. */
@Component({
  selector: 'spanHTML',
  template: '<div class="activity-description" [innerHTML]="safeHtml()"></div>',
  host: { '(click)': 'openTappedLink($event)', '(keydown.enter)': 'openTappedLink($event)' },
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
      /*
       * Text copied from another program may have a fixed width that is too wide for the page. Why the elements are at
       * least 1 px wide: see written-text.scss.
       */
      .activity-description :not(td, th, tr, tbody, thead) {
        max-width: 100% !important;
        min-width: 1px !important;
        box-sizing: border-box;
      }
      :is([style*='line-height'], [style*='font:']) {
        line-height: inherit !important;
      }
      /* A negative margin would move text beyond the left edge, where users can't scroll to. */
      :is([style*='margin-left:-'], [style*='margin-left: -']) {
        margin-left: 0 !important;
      }
      [style*='height']:not(img, video, td, th, tr, hr) {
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
        /* The margins are removed above. Without them, a negative indent would move text beyond the left edge. */
        [style*='text-indent'] {
          text-indent: 0 !important;
        }
      }
      img {
        height: auto !important;
      }
      /* Text that doesn't wrap would be cut off at the edge. */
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
  private readonly targetRouter = inject(TargetRouter);
  private readonly sanitizer = inject(DomSanitizer);

  protected readonly safeHtml = computed(() =>
    // Angular's own sanitizer would also remove inline styles.
    this.sanitizer.bypassSecurityTrustHtml(
      toSafeHtml(replacePlayersByLinks(addReadMoreLink(convertPlainTextToHtml(this.code() ?? '')))),
    ),
  );

  constructor() {
    const host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    host.addEventListener('load', moveTextBesidePicture, { capture: true });
    afterRenderEffect(() => {
      this.safeHtml();
      for (const word of host.querySelectorAll(TAPPABLE_TEXT_PARTS_SELECTOR)) {
        word.setAttribute('role', 'link');
        word.setAttribute('tabindex', '0');
      }
    });
  }

  protected openTappedLink(event: Event): void {
    // The tapped element may be a bold or italic part of a hashtag or mention.
    const tapped = event.target as HTMLAnchorElement;
    const {
      classList,
      textContent,
      href = '',
    } = tapped.closest<HTMLAnchorElement>(`${TAPPABLE_TEXT_PARTS_SELECTOR}, .wikipage`) ?? tapped;
    const id = classList.item(1);
    const opened = [
      classList.contains('hashtag') &&
        this.navigation.push('SearchPage', { searchTerm: textContent?.slice(1) }),
      classList.contains('directory-mention') && this.targetRouter.openContent('user', id),
      classList.contains('more-description') && this.targetRouter.openContent('nuvra', id),
      classList.contains('wikipage') && this.targetRouter.openRichTextLink(href),
    ];
    if (opened.some(Boolean)) {
      event.stopPropagation();
      event.preventDefault();
      return;
    }
    const link = (event.target as Element).closest<HTMLAnchorElement>('a[href]');
    if (!link) return;
    // Opens only the link, not the card that contains the text.
    event.stopPropagation();
    if (!link.getAttribute('href')?.startsWith('#')) return;
    // Links to a chapter or to another page of the app open in the same window.
    event.preventDefault();
    if (link.hash.startsWith('#/')) void this.targetRouter.openRichTextLink(link.hash);
    else scrollToChapter(event.currentTarget as HTMLElement, link.hash.slice(1));
  }
}
