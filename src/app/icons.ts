/** The icon font that the server's menu names; too large for the first download. */
export function loadPodIcons(): void {
  if (document.getElementById('pod-icons')) return;
  const link = document.createElement('link');
  link.id = 'pod-icons';
  link.rel = 'stylesheet';
  link.href = 'icons.css';
  document.head.append(link);
}
