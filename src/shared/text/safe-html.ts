import DOMPurify from 'dompurify';

/** Where older texts say whom they mention; newer ones do it in classes. */
const CLICK = 'ng-click';

function keepMentions(body: ParentNode): void {
  for (const element of body.querySelectorAll(`[${CLICK}]`)) {
    const [, id] = /showUser\((\d*)\)/.exec(element.getAttribute(CLICK) ?? '') ?? [];
    if (id !== undefined) element.className = `directory-mention ${id}`;
    element.removeAttribute(CLICK);
  }
}

/** A style may name its properties in escaped letters. */
const PLACED = '[style*="position" i], [style*="\\\\"]';

let cleaner: typeof DOMPurify | undefined;

/** Told once what to keep: at each text, its lists would be written anew. */
function createCleaner(): typeof DOMPurify {
  const cleaner = DOMPurify(window);
  cleaner.setConfig({
    FORBID_TAGS: ['style', 'form', 'input', 'button', 'textarea', 'select'],
    // Beside addresses within the app: the web, mail and telephone.
    ALLOWED_URI_REGEXP: /^(?:(?:https?|mailto|tel):|[^a-z]|[a-z+.-]+(?:[^a-z+.:-]|$))/i,
    ADD_ATTR: [CLICK, 'target'],
    ADD_URI_SAFE_ATTR: [CLICK],
    RETURN_DOM: true,
  });
  return cleaner;
}

/** The server's markup without anything that could run, else as others have written it: what is edited goes back so. */
export function harmlessBody(html: string): HTMLElement {
  cleaner ??= createCleaner();
  const body =
    (cleaner.sanitize(html) as unknown as HTMLElement | undefined) ?? document.createElement('body');
  keepMentions(body);
  for (const picture of body.querySelectorAll('img:not([src])')) picture.remove();
  return body;
}

/** The server's markup as it is shown: the only way in which it reaches a screen. Links open outside the app. */
export function safeHtml(html: string | null | undefined): string {
  // Most texts have nothing but lines and hashtags, and the long way costs a scrolling list dearly.
  if (!html || !/<(?!br>|span class="[\w -]*">|\/span>)/.test(html)) return html ?? '';
  const body = harmlessBody(html);
  for (const link of body.querySelectorAll('a, area')) {
    link.setAttribute('target', '_blank');
    link.setAttribute('rel', 'noopener noreferrer');
  }
  // Text stays in its place: over the screen's own buttons it could pass for one.
  for (const { style } of body.querySelectorAll<HTMLElement>(PLACED)) style.removeProperty('position');
  return body.innerHTML;
}

/** The text of a piece of markup; nothing in it loads or runs. What was handed out as it was typed stays so. */
export const striptags = (html: string): string =>
  MARKUP.test(html) ? new DOMParser().parseFromString(html, 'text/html').body.textContent : html;

/** The text of a piece of markup with its lines, as somebody could have typed it. */
export const typedText = (html: string): string =>
  striptags(html.replace(/<br\s*\/?>|<\/(p|div|li|h\d|t[dh])>/gi, '$&\n')).trim();

/** What the server makes of typed text, and will make of it anew: hashtags, and addresses that lead where they say. */
const MADE = /<span class="hashtag">[^<]*<\/span>|<a\b[^>]* href="([^"]*)"[^>]*>\1<\/a>/g;

/** Whether a text has more than could be typed, such as lists, pictures or mentions: a plain one would lose that. */
export const isRich = (html: string): boolean =>
  /(?!^<p>)<(?!br\b)[a-z]/i.test(markupOf(html).replace(MADE, ''));

/** A record's text as its form edits it: see `app-description-field`. */
export const editedText = (html: string): string => (isRich(html) ? html : typedText(html));

/** The text as it goes back to a record: with the record's markup as long as it still says the same. */
export const withMarkup = (text: string, html = ''): string =>
  text && typedText(html) === text ? html : text;

/** A text without those whom it mentions: the server writes their names in place of what was typed. */
export function withoutMentioned(html: string): HTMLElement {
  const { body } = new DOMParser().parseFromString(safeHtml(markupOf(html)), 'text/html');
  for (const mention of body.querySelectorAll('.directory-mention')) mention.remove();
  return body;
}

/** What is left of a text however the server writes it: mentions and lines come in its own way. */
export const lettersOf = (html: string): string => withoutMentions(withoutMentioned(html).textContent);

const withoutMentions = (text: string) => text.replace(/(?<=^|[\s(])@[\p{L}\p{N}._]*[\p{L}\p{N}]|\s/gu, '');

/** Whether the server's markup is of what was typed here. */
export const isOfTyped = (html: string | undefined, text: string): boolean =>
  lettersOf(html ?? '') === withoutMentions(text);

const MARKUP =
  /<\/?(?:a|abbr|audio|b|big|blockquote|br|center|code|dd|del|div|dl|dt|em|figure|font|h[1-6]|hr|i|iframe|img|li|mark|ol|p|pre|s|section|small|span|strike|strong|sub|sup|table|u|ul|video)\b[^>]*>|&(?:#\w+|[a-z]\w*);/i;

/** The server hands texts out as they were typed, or as markup. Of what was typed, every character and line shows. */
export const markupOf = (text: string): string =>
  /[<\n]/.test(text) && !MARKUP.test(text) ? escapeHtml(text) : text;

/** Typed text as markup that shows just that text. */
export function escapeHtml(text: string): string {
  const holder = document.createElement('div');
  holder.textContent = text;
  return holder.innerHTML.replaceAll('\n', '<br>');
}
