import { Service } from '@angular/core';

/** What closes hands the focus back by itself. */
const PATIENCE = 100;

/**
 * What had the focus may go away, such as a button that did its work. The focus then stays near it, so that
 * keyboards and screen readers don't begin anew at the page's start.
 */
@Service()
export class FocusKeeper {
  /** The element that had the focus last on a screen, and all that it stands in. */
  private way: Element[] = [];
  /** Tells when the element with the focus is no longer drawn. */
  private readonly sizes = new ResizeObserver(() => setTimeout(() => this.restore(), PATIENCE));

  watch(): void {
    document.addEventListener('focusin', ({ target }) => this.follow(target as Element));
    // The first screen opened under a cover, where nothing can have the focus.
    this.restore();
  }

  private follow(target: Element): void {
    this.sizes.disconnect();
    this.sizes.observe(target);
    if (!target.closest('.ion-page')) return;
    this.way = [];
    for (let element: Element | null = target; element; element = element.parentElement)
      this.way.push(element);
  }

  private restore(): void {
    if (document.activeElement !== document.body) return;
    const near = this.way.find((element) => element.checkVisibility());
    const target = near?.parentElement?.closest('ion-content') ? near : topmostHeading();
    if (!(target instanceof HTMLElement)) return;
    target.tabIndex = -1;
    target.style.outline = 'none';
    target.focus({ preventScroll: true });
  }
}

const topmostHeading = (): Element | undefined =>
  [...document.querySelectorAll('.ion-page')]
    .filter((page) => page.checkVisibility())
    .flatMap((page) => page.querySelector('h1, [role="heading"][aria-level="1"]') ?? [])
    .at(-1);
