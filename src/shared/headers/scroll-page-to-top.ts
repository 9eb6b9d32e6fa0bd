/**
 * Scrolls the page below a header to its top. Call it when a control in the header has changed the content of the page.
 */
export function scrollPageToTop(control: Element): void {
  const page = control.closest('ion-header')?.closest('.ion-page');
  void page?.querySelector('ion-content')?.scrollToTop();
}
