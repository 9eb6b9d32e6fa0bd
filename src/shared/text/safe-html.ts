import DOMPurify from 'dompurify';

/** In older texts, this attribute of a mention contains the id of the person. */
const OLD_MENTION_ATTRIBUTE = 'ng-click';

function replaceOldMentionAttributes(body: ParentNode): void {
  for (const element of body.querySelectorAll(`[${OLD_MENTION_ATTRIBUTE}]`)) {
    const [, id] = /showUser\((\d*)\)/.exec(element.getAttribute(OLD_MENTION_ATTRIBUTE) ?? '') ?? [];
    if (id !== undefined) element.className = `directory-mention ${id}`;
    element.removeAttribute(OLD_MENTION_ATTRIBUTE);
  }
}

/** Finds elements whose inline style may set a CSS position. A backslash in the style can hide the word "position". */
const CSS_POSITION_SELECTOR = '[style*="position" i], [style*="\\\\"]';

let sharedSanitizer: typeof DOMPurify | undefined;

/** Creates the sanitizer once, because applying its configuration to each text would be slow. */
function createHtmlSanitizer(): typeof DOMPurify {
  const sanitizer = DOMPurify(window);
  sanitizer.setConfig({
    FORBID_TAGS: ['style', 'form', 'input', 'button', 'textarea', 'select'],
    // Allowed addresses: pages of the app, http(s), e-mail and telephone.
    ALLOWED_URI_REGEXP: /^(?:(?:https?|mailto|tel):|[^a-z]|[a-z+.-]+(?:[^a-z+.:-]|$))/i,
    ADD_ATTR: [OLD_MENTION_ATTRIBUTE, 'target'],
    ADD_URI_SAFE_ATTR: [OLD_MENTION_ATTRIBUTE],
    RETURN_DOM: true,
  });
  return sanitizer;
}

/** Removes scripts and other unsafe elements from the server's HTML. */
export function parseAndSanitizeHtml(html: string): HTMLElement {
  sharedSanitizer ??= createHtmlSanitizer();
  const body =
    (sharedSanitizer.sanitize(html) as unknown as HTMLElement | undefined) ?? document.createElement('body');
  replaceOldMentionAttributes(body);
  for (const picture of body.querySelectorAll('img:not([src])')) picture.remove();
  return body;
}

/** Makes the server's HTML safe to display. Never display HTML from the server without this function. */
export function toSafeHtml(html: string | null | undefined): string {
  // Text with only line breaks, hashtags and mentions is safe already, so it needs no slow check.
  if (!html || !/<(?!br>|span class="[\w -]*">|\/span>)/.test(html)) return html ?? '';
  const body = parseAndSanitizeHtml(html);
  for (const link of body.querySelectorAll('a, area')) {
    link.setAttribute('target', '_blank');
    link.setAttribute('rel', 'noopener noreferrer');
  }
  // Text with a CSS position could cover the page's buttons and look like a button itself.
  for (const { style } of body.querySelectorAll<HTMLElement>(CSS_POSITION_SELECTOR))
    style.removeProperty('position');
  return body.innerHTML;
}

/** Removes all tags from HTML. Text without HTML stays unchanged. */
export const striptags = (html: string): string =>
  HTML_TAG_OR_ENTITY_PATTERN.test(html)
    ? new DOMParser().parseFromString(html, 'text/html').body.textContent
    : html;

/** Returns true if a text has pictures, tables or players. Such a text is not empty, even without any words. */
export const hasNonTextContent = (html: string): boolean =>
  /<(img|table|video|audio|iframe|embed|object)\b/i.test(html);

/** Converts HTML to plain text with line breaks. */
export const toPlainText = (html: string): string =>
  striptags(html.replace(/<br\s*\/?>|<\/(p|div|li|h\d|t[dh])>/gi, '$&\n')).trim();

/** Matches the hashtags and links that the server creates when it receives plain text. */
const SERVER_GENERATED_MARKUP_PATTERN =
  /<span class="hashtag">[^<]*<\/span>|<a\b[^>]* href="([^"]*)"[^>]*>\1<\/a>/g;

/** Whether a text has markup that a plain text field would lose, such as lists, pictures or mentions. */
export const wouldPlainTextLoseMarkup = (html: string): boolean =>
  /(?!^<p>)<(?!br\b)[a-z]/i.test(convertPlainTextToHtml(html).replace(SERVER_GENERATED_MARKUP_PATTERN, ''));

/** Converts the server's HTML to plain text for editing, unless lists, pictures or other markup would be lost. */
export const toEditableText = (html: string): string =>
  wouldPlainTextLoseMarkup(html) ? html : toPlainText(html);

/** Returns the text to send to the server. If the user has not changed the text, this is the record's original HTML. */
export const keepHtmlIfTextUnchanged = (typedText: string, originalHtml = ''): string =>
  typedText && toPlainText(originalHtml) === typedText ? originalHtml : typedText;

/**
 * Removes the mentions of people, so that a stored text can be compared with the text that the user has typed. The
 * server replaces a typed mention, such as "@ana", with the person's full name.
 */
export function parseHtmlWithoutMentions(html: string): HTMLElement {
  const { body } = new DOMParser().parseFromString(toSafeHtml(convertPlainTextToHtml(html)), 'text/html');
  for (const mention of body.querySelectorAll('.directory-mention')) mention.remove();
  return body;
}

/** Removes mentions and spaces from a text, because the server may change them. Used to compare two texts. */
export const toTextWithoutMentionsAndSpaces = (html: string): string =>
  removeMentionsAndSpaces(parseHtmlWithoutMentions(html).textContent);

const removeMentionsAndSpaces = (text: string) =>
  text.replace(/(?<=^|[\s(])@[\p{L}\p{N}._]*[\p{L}\p{N}]|\s/gu, '');

/**
 * Returns whether a text from the server and the typed text have the same content. Some servers return HTML. Others,
 * such as the service desk, return the text exactly as it was typed.
 */
export const matchesTypedText = (stored: string | undefined, typed: string): boolean =>
  [removeMentionsAndSpaces, toTextWithoutMentionsAndSpaces].some(
    (toComparableText) => toComparableText(stored ?? '') === removeMentionsAndSpaces(typed),
  );

const HTML_TAG_OR_ENTITY_PATTERN =
  /<\/?(?:a|abbr|audio|b|big|blockquote|br|center|code|dd|del|div|dl|dt|em|figure|font|h[1-6]|hr|i|iframe|img|li|mark|ol|p|pre|s|section|small|span|strike|strong|sub|sup|table|u|ul|video)\b[^>]*>|&(?:#\w+|[a-z]\w*);/i;

/** Converts a text from the server to HTML. Some servers return HTML, others plain text. */
export const convertPlainTextToHtml = (text: string): string =>
  /[<\n]/.test(text) && !HTML_TAG_OR_ENTITY_PATTERN.test(text) ? escapeHtml(text) : text;

/** Converts typed text to HTML that displays the same characters and line breaks. */
export function escapeHtml(text: string): string {
  const holder = document.createElement('div');
  holder.textContent = text;
  return holder.innerHTML.replaceAll('\n', '<br>');
}
