import {
  DOMParser as Reader,
  DOMSerializer,
  type MarkSpec,
  type Node,
  type NodeSpec,
  Schema,
} from 'prosemirror-model';
import { PLAYER_SELECTOR, readPlayerAddress } from '../../text/players';
import { escapeHtml, hasNonTextContent, parseAndSanitizeHtml } from '../../text/safe-html';

/** Blocks without a function of their own in the editor. They become lines, or boxes around several lines. */
const DIV_LIKE_ELEMENT_SELECTOR =
  'address, article, aside, center, dd, details, div, dl, dt, figcaption, figure, footer, header, main, nav, section, summary';
const BLOCK_ELEMENT_SELECTOR = `p, h1, h2, h3, h4, h5, h6, pre, blockquote, ul, ol, table, hr, ${DIV_LIKE_ELEMENT_SELECTOR}`;
/** Elements that can contain text without a paragraph around it. */
const TEXT_CONTAINER_SELECTOR = `li, td, th, blockquote, ${DIV_LIKE_ELEMENT_SELECTOR}`;
export const MENTION_SELECTOR = 'span:is(.directory-mention, .hashtag, .more-description)';

/**
 * Bold, italic and underlined text. These styles are removed from an element's `style` attribute, because the toolbar's
 * buttons could not switch them off.
 */
const BOLD_ITALIC_UNDERLINE_STYLES_PATTERN =
  /(font-weight:\s*(bold|[6-9]00)|font-style:\s*italic|text-decoration:\s*underline)\s*(;\s*|(?="))/g;

/** Returns the tag of an element with all its attributes, but without its content. */
const readTagAndAttributes = (element: Element) => {
  const tag = element.cloneNode() as HTMLElement;
  if (element.matches(TEXT_CONTAINER_SELECTOR) && !element.querySelector(':scope > p')) tag.dataset.bare = '';
  return { html: tag.outerHTML.replace(BOLD_ITALIC_UNDERLINE_STYLES_PATTERN, '').replace(' style=""', '') };
};

export const createElementFromNode = ({ attrs }: Pick<Node, 'attrs'>): HTMLElement => {
  const holder = document.createElement('template');
  holder.innerHTML = attrs.html as string;
  return holder.content.firstElementChild as HTMLElement;
};

/**
 * Caches parsed tags. A long text repeats few different tags, and parsing each of them again would double the loading
 * time.
 */
const elementsByHtml = new Map<unknown, HTMLElement>();

const createSchemaSpecForTags = <Spec extends NodeSpec | MarkSpec>(tags: string, spec: Spec) => ({
  parseDOM: [{ tag: tags, getAttrs: readTagAndAttributes }],
  toDOM: (part: Pick<Node, 'attrs'>) => {
    const tag = elementsByHtml.get(part.attrs.html) ?? createElementFromNode(part);
    elementsByHtml.set(part.attrs.html, tag);
    const dom = tag.cloneNode() as HTMLElement;
    return { dom, contentDOM: dom };
  },
  attrs: { html: { default: readTagAndAttributes(document.createElement(/\w+/.exec(tags)![0])).html } },
  ...spec,
});

const createBlockNodeSpec = (tags: string, spec: NodeSpec) =>
  createSchemaSpecForTags(tags, { group: 'block', ...spec });

/** An element that the editor displays, moves and deletes as a whole. The user can't edit its content. */
const createUneditableNodeSpec = (tags: string, spec: NodeSpec): NodeSpec => ({
  attrs: { html: {} },
  parseDOM: [{ tag: tags, priority: 60, getAttrs: ({ outerHTML }) => ({ html: outerHTML }) }],
  toDOM: createElementFromNode,
  ...spec,
});

export const PLAIN_TEXT_CSS_VALUE_PATTERN = /^(normal|[1-5]00|none|start)$/;

/** A format such as bold, read from a tag or a style. A style such as `font-weight: normal` removes the format. */
const createMarkSpecForTextFormat = (name: string, tags: string, style: string, values: RegExp): MarkSpec =>
  createSchemaSpecForTags(tags, {
    parseDOM: [
      {
        tag: tags,
        getAttrs: (tag) =>
          !PLAIN_TEXT_CSS_VALUE_PATTERN.test(tag.style.getPropertyValue(style)) && readTagAndAttributes(tag),
      },
      { style, getAttrs: (value: string) => values.test(value) && null },
      {
        style,
        getAttrs: (value: string) => PLAIN_TEXT_CSS_VALUE_PATTERN.test(value) && null,
        clearMark: ({ type }) => type.name === name,
      },
    ],
  } satisfies MarkSpec);

/** A mark for inline elements that the editor doesn't know, such as `<span>` or `<font>`. */
const createMarkForUnknownElements = (tags: string, priority: number): MarkSpec =>
  createSchemaSpecForTags('span', {
    excludes: '',
    parseDOM: [{ tag: tags, priority, getAttrs: readTagAndAttributes }],
  });

/**
 * Reads a link. `scheme` tells whether the link's text is also its address:
 *
 * - "mailto:", "https://" or similar: the text is the address without this beginning.
 * - an empty text: the text is the whole address.
 * - null: the text is not the address.
 */
export function readLinkAttributes(link: HTMLElement) {
  const [address, text] = [link.getAttribute('href') ?? '', link.textContent];
  const [scheme = null] =
    (text && address.endsWith(text) && /^(\w+:\/*)?$/.exec(address.slice(0, -text.length))) || [];
  return { ...readTagAndAttributes(link), scheme };
}

const isLastElementInBlock = ({ nextSibling, parentElement }: Element) =>
  !nextSibling && !!parentElement?.matches(`${BLOCK_ELEMENT_SELECTOR}, ${TEXT_CONTAINER_SELECTOR}`);

/**
 * Converts HTML to a document for the editor, and back to HTML. Users also edit texts from other editors, so all their
 * elements, classes and styles must survive:
 *
 * - Each part of the document stores the original tag with all attributes in `attrs.html`.
 * - Unknown blocks become a `box`, or a `line` if they contain only text. Unknown inline elements become a `wrapper`,
 *   or an `innerWrapper` inside links and mentions. Pictures, videos and empty anchors become an `embed`.
 * - Text without a paragraph gets a `line` in the editor. The attribute `data-bare` marks such text, and
 *   `convertEditorBlockToHtml` removes the additional tag.
 * - `parseHtmlForEditor` remembers the original HTML of each outermost block. `convertEditorDocumentToHtml` returns the
 *   original HTML if the block has not changed.
 *
 * If several definitions match an element, the first one is used.
 */
export const schema = new Schema({
  nodes: {
    doc: { content: 'block+' },
    text: { group: 'inline' },
    line: createBlockNodeSpec('p', {
      content: 'inline*',
      parseDOM: [
        {
          tag: `p, ${DIV_LIKE_ELEMENT_SELECTOR}`,
          getAttrs: (box) => !box.querySelector(BLOCK_ELEMENT_SELECTOR) && readTagAndAttributes(box),
        },
      ],
    }),
    heading: createBlockNodeSpec('h1, h2, h3, h4, h5, h6', { content: 'inline*', defining: true }),
    code: createBlockNodeSpec('pre', { content: 'inline*', whitespace: 'pre' }),
    list: createBlockNodeSpec('ul, ol', { content: 'item+' }),
    item: createSchemaSpecForTags('li', { content: 'block+', defining: true }),
    table: createBlockNodeSpec('table', {
      content: 'caption? columns* rows+',
      isolating: true,
      selectable: false,
    }),
    caption: createSchemaSpecForTags('caption', { content: 'inline*' }),
    columns: createUneditableNodeSpec('colgroup', {}),
    rows: createSchemaSpecForTags('tbody, thead, tfoot', { content: 'row+', isolating: true }),
    row: createSchemaSpecForTags('tr', { content: 'cell*', isolating: true }),
    cell: createSchemaSpecForTags('td, th', { content: 'block+', isolating: true }),
    box: createBlockNodeSpec(`blockquote, ${DIV_LIKE_ELEMENT_SELECTOR}`, { content: 'block+' }),
    rule: createUneditableNodeSpec('hr', { group: 'block' }),
    break: {
      inline: true,
      group: 'inline',
      selectable: false,
      linebreakReplacement: true,
      // Browsers don't display a `<br>` at the end of a block.
      parseDOM: [{ tag: 'br', getAttrs: (br) => !isLastElementInBlock(br) && null }],
      toDOM: () => ['br'],
    },
    embed: createUneditableNodeSpec(
      'img, picture, video, audio, svg, math, map, meter, progress, wbr, :is(a, span, i):is([id], [name], [class]):empty, [data-player]',
      { inline: true, group: 'inline', selectable: false },
    ),
  },
  marks: {
    // The order of the marks decides which element contains the other. If a red `<span>` contains a link, it must stay
    // outside the link, as a `wrapper`. Inside the link, the `<span>` would make the link's text red, too.
    wrapper: createMarkForUnknownElements('*', 10),
    link: createSchemaSpecForTags('a', {
      attrs: { html: {}, scheme: { default: null } },
      parseDOM: [{ tag: 'a', getAttrs: readLinkAttributes }],
    }),
    mention: createSchemaSpecForTags(MENTION_SELECTOR, { inclusive: false }),
    innerWrapper: createMarkForUnknownElements(`:is(a, ${MENTION_SELECTOR}) *`, 11),
    bold: createMarkSpecForTextFormat('bold', 'b, strong', 'font-weight', /^(bold|[6-9]00)$/),
    italic: createMarkSpecForTextFormat('italic', 'i, em', 'font-style', /^italic$/),
    underline: createMarkSpecForTextFormat('underline', 'u', 'text-decoration', /^underline$/),
  },
});

const domParser = Reader.fromSchema(schema);
const domSerializer = DOMSerializer.fromSchema(schema);
export const parseHtmlBody = (html: string) => new DOMParser().parseFromString(html, 'text/html').body;

/**
 * The HTML of embedded video players, by the player's `data-player` attribute. The editor displays only the address of
 * a player.
 */
const playerHtmlByKey = new Map<string, string>();

/** The original HTML of each outermost block, as it was loaded into the editor. */
const originalHtmlByBlock = new WeakMap<Node, string>();
/** Numbers the outermost blocks, so that their original HTML can be found after the text has been sanitised. */
const ORIGINAL_BLOCK_INDEX_ATTRIBUTE = 'data-came';

const isBlockElement = (part: ChildNode): part is HTMLElement =>
  part instanceof HTMLElement && part.matches(BLOCK_ELEMENT_SELECTOR);

export function parseHtmlForEditor(html: string): Node {
  const body = parseHtmlBody(html);
  const originals = [...body.childNodes].filter(isBlockElement).map((block, i) => {
    const { outerHTML } = block;
    block.setAttribute(ORIGINAL_BLOCK_INDEX_ATTRIBUTE, String(i));
    return outerHTML;
  });
  for (const player of body.querySelectorAll(PLAYER_SELECTOR)) {
    const address = escapeHtml(readPlayerAddress(player) ?? player.localName);
    const name = encodeURIComponent(player.outerHTML);
    playerHtmlByKey.set(name, player.outerHTML);
    player.outerHTML = `<span data-player="${name}">${address}</span>`;
  }
  const safe = parseAndSanitizeHtml(body.innerHTML);
  const blocks: Node[] = [];
  let from = 0;
  safe.childNodes.forEach((part, i) => {
    // Text and inline elements between two blocks form one line.
    if (!isBlockElement(part) && part.nextSibling && !isBlockElement(part.nextSibling)) return;
    const id = isBlockElement(part) && part.getAttribute(ORIGINAL_BLOCK_INDEX_ATTRIBUTE);
    if (id) part.removeAttribute(ORIGINAL_BLOCK_INDEX_ATTRIBUTE);
    // Parses each block separately, so that its original HTML can be stored with the parsed block.
    const { children } = domParser.parse(safe, { from, to: i + 1 });
    from = i + 1;
    if (isBlockElement(part) && children.length === 1)
      originalHtmlByBlock.set(children[0], id ? originals[Number(id)] : part.outerHTML);
    if (isBlockElement(part) || children.some(({ content }) => content.size)) blocks.push(...children);
  });
  return schema.nodes.doc.createAndFill(null, blocks)!;
}

/** Converts an outermost block to HTML. */
function convertEditorBlockToHtml(block: Node): string {
  const sheet = createElementFromNode({ attrs: { html: '<div></div>' } });
  sheet.append(domSerializer.serializeNode(block));
  for (const line of sheet.querySelectorAll('[data-bare] > p')) {
    if (line.attributes.length) continue;
    if (line.nextElementSibling?.matches('p')) line.append(document.createElement('br'));
    line.replaceWith(...line.childNodes);
  }
  for (const name of ['data-bare', 'data-pm-slice'])
    for (const place of sheet.querySelectorAll(`[${name}]`)) place.removeAttribute(name);
  for (const line of sheet.querySelectorAll(`:is(${BLOCK_ELEMENT_SELECTOR}):empty:not(hr)`))
    line.append(document.createElement('br'));
  for (const player of sheet.querySelectorAll<HTMLElement>('[data-player]'))
    player.outerHTML = playerHtmlByKey.get(player.dataset.player!) ?? player.innerHTML;
  // Browsers display several spaces as one, so they are replaced by non-breaking spaces.
  return sheet.innerHTML.replace(/<pre.*?<\/pre>| (?= [^<>]*(?:<|$))/gs, (part) =>
    part === ' ' ? '&nbsp;' : part,
  );
}

/** Converts the editor's document to HTML. Returns an empty string if the document has no visible content. */
export function convertEditorDocumentToHtml(text: Node): string {
  const html = text.children
    .map((block) => originalHtmlByBlock.get(block) ?? convertEditorBlockToHtml(block))
    .join('')
    // Removes empty lines at the end.
    .replace(/(<p><br><\/p>)+$/, '');
  return text.textContent.trim() || /<hr\b/.test(html) || hasNonTextContent(html) ? html : '';
}
