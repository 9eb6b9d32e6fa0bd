/** Scrolls a page to its top, after the user has changed the content with a button or field in the header. */
export function scrollPageToTop(control: Element): void {
  const page = control.closest('ion-header')?.closest('.ion-page');
  void page?.querySelector('ion-content')?.scrollToTop();
}
