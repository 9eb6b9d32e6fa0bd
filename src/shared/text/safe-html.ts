import DOMPurify from 'dompurify';

/** Older texts name the mentioned person in this attribute, newer ones in a class. */
const CLICK_ATTRIBUTE = 'ng-click';

function convertOldMentions(body: ParentNode): void {
  for (const element of body.querySelectorAll(`[${CLICK_ATTRIBUTE}]`)) {
    const [, id] = /showUser\((\d*)\)/.exec(element.getAttribute(CLICK_ATTRIBUTE) ?? '') ?? [];
    if (id !== undefined) element.className = `directory-mention ${id}`;
    element.removeAttribute(CLICK_ATTRIBUTE);
  }
}

/** Elements with a CSS position. With a backslash in a style, "position" may be written in escaped letters. */
const POSITIONED_SELECTOR = '[style*="position" i], [style*="\\\\"]';

let sharedSanitizer: typeof DOMPurify | undefined;

/** Creates the sanitizer once, because applying its configuration to each text would be slow. */
function createSanitizer(): typeof DOMPurify {
  const sanitizer = DOMPurify(window);
  sanitizer.setConfig({
    FORBID_TAGS: ['style', 'form', 'input', 'button', 'textarea', 'select'],
    // Allowed addresses: pages of the app, http(s), e-mail and telephone.
    ALLOWED_URI_REGEXP: /^(?:(?:https?|mailto|tel):|[^a-z]|[a-z+.-]+(?:[^a-z+.:-]|$))/i,
    ADD_ATTR: [CLICK_ATTRIBUTE, 'target'],
    ADD_URI_SAFE_ATTR: [CLICK_ATTRIBUTE],
    RETURN_DOM: true,
  });
  return sanitizer;
}

/**
 * Removes everything that could run from the server's HTML. All other markup stays, because the editor sends it back.
 */
export function sanitizeHtml(html: string): HTMLElement {
  sharedSanitizer ??= createSanitizer();
  const body =
    (sharedSanitizer.sanitize(html) as unknown as HTMLElement | undefined) ?? document.createElement('body');
  convertOldMentions(body);
  for (const picture of body.querySelectorAll('img:not([src])')) picture.remove();
  return body;
}

/**
 * Prepares the server's HTML for display. No page may display HTML that has not passed through here. Links open outside
 * the app.
 */
export function toDisplayHtml(html: string | null | undefined): string {
  // Most texts contain only line breaks, hashtags and mentions. Sanitising them too would slow down scrolling in lists.
  if (!html || !/<(?!br>|span class="[\w -]*">|\/span>)/.test(html)) return html ?? '';
  const body = sanitizeHtml(html);
  for (const link of body.querySelectorAll('a, area')) {
    link.setAttribute('target', '_blank');
    link.setAttribute('rel', 'noopener noreferrer');
  }
  // Positioned text could cover the page's buttons and look like one of them.
  for (const { style } of body.querySelectorAll<HTMLElement>(POSITIONED_SELECTOR))
    style.removeProperty('position');
  return body.innerHTML;
}

/**
 * Returns the text of a piece of HTML without loading or running anything in it. Text that is not HTML stays as it is.
 */
export const striptags = (html: string): string =>
  HTML_PATTERN.test(html) ? new DOMParser().parseFromString(html, 'text/html').body.textContent : html;

/** Returns the text of a piece of HTML with its line breaks, as a user would type it. */
export const toPlainText = (html: string): string =>
  striptags(html.replace(/<br\s*\/?>|<\/(p|div|li|h\d|t[dh])>/gi, '$&\n')).trim();

/**
 * Markup that the server creates from typed text each time it is saved: hashtags, and links whose text is their
 * address.
 */
const GENERATED_MARKUP_PATTERN = /<span class="hashtag">[^<]*<\/span>|<a\b[^>]* href="([^"]*)"[^>]*>\1<\/a>/g;

/** Whether a text has markup that a plain text field would lose, such as lists, pictures or mentions. */
export const hasRichMarkup = (html: string): boolean =>
  /(?!^<p>)<(?!br\b)[a-z]/i.test(toHtml(html).replace(GENERATED_MARKUP_PATTERN, ''));

/** Returns a record's text for `app-description-field`: rich text as HTML, any other text without markup. */
export const toEditableText = (html: string): string => (hasRichMarkup(html) ? html : toPlainText(html));

/** Returns the text to send to the server. If the user has not changed the text, this is the record's original HTML. */
export const restoreMarkup = (text: string, html = ''): string =>
  text && toPlainText(html) === text ? html : text;

/** Removes mentions, because the server replaces a typed username with the person's full name. */
export function parseWithoutMentions(html: string): HTMLElement {
  const { body } = new DOMParser().parseFromString(toDisplayHtml(toHtml(html)), 'text/html');
  for (const mention of body.querySelectorAll('.directory-mention')) mention.remove();
  return body;
}

/**
 * Returns a text without mentions and white space, which the server may write in another way than the user has typed
 * them.
 */
export const toComparableLetters = (html: string): string =>
  removeMentionsAndSpaces(parseWithoutMentions(html).textContent);

const removeMentionsAndSpaces = (text: string) =>
  text.replace(/(?<=^|[\s(])@[\p{L}\p{N}._]*[\p{L}\p{N}]|\s/gu, '');

/** Whether the server has created this HTML from the typed text. */
export const matchesTypedText = (html: string | undefined, text: string): boolean =>
  toComparableLetters(html ?? '') === removeMentionsAndSpaces(text);

const HTML_PATTERN =
  /<\/?(?:a|abbr|audio|b|big|blockquote|br|center|code|dd|del|div|dl|dt|em|figure|font|h[1-6]|hr|i|iframe|img|li|mark|ol|p|pre|s|section|small|span|strike|strong|sub|sup|table|u|ul|video)\b[^>]*>|&(?:#\w+|[a-z]\w*);/i;

/**
 * Converts the server's text to HTML. Servers return a text as HTML, or as the user has typed it: then all its
 * characters and line breaks must be displayed.
 */
export const toHtml = (text: string): string =>
  /[<\n]/.test(text) && !HTML_PATTERN.test(text) ? escapeHtml(text) : text;

/** Converts typed text to HTML that displays the same characters and line breaks. */
export function escapeHtml(text: string): string {
  const holder = document.createElement('div');
  holder.textContent = text;
  return holder.innerHTML.replaceAll('\n', '<br>');
}
