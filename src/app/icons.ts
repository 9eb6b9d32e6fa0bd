const PATIENCE = 5_000;

let retry: ReturnType<typeof setTimeout> | undefined;

/** Loads the icon font for the pods in the menu. It is too large for the first download. */
export function loadPodIcons(): void {
  if (document.getElementById('pod-icons')) return;
  // Browsers don't load a font again after an error, so the whole style sheet is replaced.
  document.fonts.addEventListener('loadingerror', loadLater);
  load();
}

function load(): void {
  document.getElementById('pod-icons')?.remove();
  const link = document.createElement('link');
  link.id = 'pod-icons';
  link.rel = 'stylesheet';
  link.href = 'icons.css';
  link.addEventListener('error', loadLater);
  document.head.append(link);
}

function loadLater(): void {
  clearTimeout(retry);
  retry = setTimeout(load, PATIENCE);
}
