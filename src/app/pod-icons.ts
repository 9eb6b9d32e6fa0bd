const MENU_ICON_FONT_RETRY_DELAY_MS = 5_000;

let retryTimer: ReturnType<typeof setTimeout> | undefined;

/** Loads the icon font of the side menu. The font is too large for the app's first download. */
export function loadMenuIconFont(): void {
  if (document.getElementById('pod-icons')) return;
  // Browsers don't load a font again after an error, so the whole style sheet is replaced.
  document.fonts.addEventListener('loadingerror', retryLoadingIconFontLater);
  addMenuIconStyleSheet();
}

function addMenuIconStyleSheet(): void {
  document.getElementById('pod-icons')?.remove();
  const link = document.createElement('link');
  link.id = 'pod-icons';
  link.rel = 'stylesheet';
  link.href = 'icons.css';
  link.addEventListener('error', retryLoadingIconFontLater);
  document.head.append(link);
}

function retryLoadingIconFontLater(): void {
  clearTimeout(retryTimer);
  retryTimer = setTimeout(addMenuIconStyleSheet, MENU_ICON_FONT_RETRY_DELAY_MS);
}
