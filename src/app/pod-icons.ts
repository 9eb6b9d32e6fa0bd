const ICON_FONT_RETRY_DELAY_MS = 5_000;

let retryTimer: ReturnType<typeof setTimeout> | undefined;

/** Loads the icon font of the side menu. The font is too large for the app's first download. */
export function loadPodIcons(): void {
  if (document.getElementById('pod-icons')) return;
  // Browsers don't load a font again after an error, so the whole style sheet is replaced.
  document.fonts.addEventListener('loadingerror', scheduleIconFontRetry);
  addIconStyleSheet();
}

function addIconStyleSheet(): void {
  document.getElementById('pod-icons')?.remove();
  const link = document.createElement('link');
  link.id = 'pod-icons';
  link.rel = 'stylesheet';
  link.href = 'icons.css';
  link.addEventListener('error', scheduleIconFontRetry);
  document.head.append(link);
}

function scheduleIconFontRetry(): void {
  clearTimeout(retryTimer);
  retryTimer = setTimeout(addIconStyleSheet, ICON_FONT_RETRY_DELAY_MS);
}
