import { toSafeWebAddress } from '../../platform/browser';

/** Players of other websites inside a text. The app never displays them, because they could run scripts. */
export const PLAYER_SELECTOR = 'iframe, embed, object';

/** Returns the web address of an embedded player, or undefined if it has no safe address. */
export function readPlayerAddress(player: Element): string | undefined {
  const address = player.getAttribute('src') ?? player.getAttribute('data') ?? '';
  // The codes that websites offer for embedding may lack the scheme, such as "//player.example.org/1".
  return toSafeWebAddress(address.replace(/^\s*\/\//, 'https://'));
}

/** Replaces each embedded player by a link to its address, so that readers can open it in their browser. */
export function replacePlayersByLinks(html: string): string {
  if (!/<(iframe|embed|object)\b/i.test(html)) return html;
  const { body } = new DOMParser().parseFromString(html, 'text/html');
  for (const player of body.querySelectorAll(PLAYER_SELECTOR)) {
    const address = readPlayerAddress(player);
    if (!address) {
      // An old player may contain another one for browsers that can't display the first.
      player.replaceWith(...player.children);
      continue;
    }
    const link = document.createElement('a');
    link.className = 'player-link';
    link.href = link.textContent = address;
    player.replaceWith(link);
  }
  return body.innerHTML;
}
