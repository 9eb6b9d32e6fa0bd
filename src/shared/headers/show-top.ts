/** What is chosen in a header changes what the screen below it shows, which begins at its top. */
export function showTop(control: Element): void {
  const screen = control.closest('ion-header')?.closest('.ion-page');
  void screen?.querySelector('ion-content')?.scrollToTop();
}
