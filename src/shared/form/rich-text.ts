import {
  DOMParser as Reader,
  DOMSerializer,
  type MarkSpec,
  type Node,
  type NodeSpec,
  Schema,
} from 'prosemirror-model';
import { escapeHtml, harmlessBody, safeHtml } from '../text/safe-html';

/** Block elements that hold text or other blocks. */
const BOXES =
  'address, article, aside, center, dd, details, div, dl, dt, figcaption, figure, footer, header, main, nav, section, summary';
const BLOCKS = `p, h1, h2, h3, h4, h5, h6, pre, blockquote, ul, ol, table, hr, ${BOXES}`;
/** Elements that hold blocks, or text without a paragraph around it. */
const PLACES = `li, td, th, blockquote, ${BOXES}`;
const MENTION = 'span:is(.directory-mention, .hashtag, .more-description)';

/**
 * Styles that the editor reads as marks. They are removed from the stored tag: otherwise the user could not switch the
 * format off.
 */
const STYLED =
  /(font-weight:\s*(bold|[6-9]00)|font-style:\s*italic|text-decoration:\s*underline)\s*(;\s*|(?="))/g;

/** Returns the element's tag with all its attributes, but without its content. */
const tagOf = (element: Element) => {
  const tag = element.cloneNode() as HTMLElement;
  if (element.matches(PLACES) && !element.querySelector(':scope > p')) tag.dataset.bare = '';
  return { html: tag.outerHTML.replace(STYLED, '').replace(' style=""', '') };
};

export const elementOf = ({ attrs }: Pick<Node, 'attrs'>): HTMLElement => {
  const holder = document.createElement('template');
  holder.innerHTML = attrs.html as string;
  return holder.content.firstElementChild as HTMLElement;
};

/**
 * Elements by their tag's HTML. A long text repeats few tags, and parsing each occurrence would double its loading
 * time.
 */
const known = new Map<unknown, HTMLElement>();

const createElementSpec = <Spec extends NodeSpec | MarkSpec>(tags: string, spec: Spec) => ({
  parseDOM: [{ tag: tags, getAttrs: tagOf }],
  toDOM: (part: Pick<Node, 'attrs'>) => {
    const tag = known.get(part.attrs.html) ?? elementOf(part);
    known.set(part.attrs.html, tag);
    const dom = tag.cloneNode() as HTMLElement;
    return { dom, contentDOM: dom };
  },
  attrs: { html: { default: tagOf(document.createElement(/\w+/.exec(tags)![0])).html } },
  ...spec,
});

const createBlockSpec = (tags: string, spec: NodeSpec) =>
  createElementSpec(tags, { group: 'block', ...spec });

/** A node without editable content. The editor displays, moves and deletes it as a whole. */
const thing = (tags: string, spec: NodeSpec): NodeSpec => ({
  attrs: { html: {} },
  parseDOM: [{ tag: tags, priority: 60, getAttrs: ({ outerHTML }) => ({ html: outerHTML }) }],
  toDOM: elementOf,
  ...spec,
});

const NONE = /^(normal|[1-5]00|none|start)$/;

/**
 * A mark that is read from a tag or a style. A style such as `font-weight: normal` removes the mark from the text
 * inside.
 */
const format = (name: string, tags: string, style: string, values: RegExp): MarkSpec =>
  createElementSpec(tags, {
    parseDOM: [
      { tag: tags, getAttrs: (tag) => !NONE.test(tag.style.getPropertyValue(style)) && tagOf(tag) },
      { style, getAttrs: (value: string) => values.test(value) && null },
      {
        style,
        getAttrs: (value: string) => NONE.test(value) && null,
        clearMark: ({ type }) => type.name === name,
      },
    ],
  } satisfies MarkSpec);

/** A mark for all other inline elements, such as `<span>` or `<font>`. */
const other = (tags: string, priority: number): MarkSpec =>
  createElementSpec('span', { excludes: '', parseDOM: [{ tag: tags, priority, getAttrs: tagOf }] });

/**
 * Returns the attributes of a link's mark. If the link's text is its address, `scheme` is the part of the address that
 * the text leaves out, such as "mailto:", or an empty string. For any other text `scheme` is `null`.
 */
export function readLink(link: HTMLElement) {
  const [address, text] = [link.getAttribute('href') ?? '', link.textContent];
  const [scheme = null] =
    (text && address.endsWith(text) && /^(\w+:\/*)?$/.exec(address.slice(0, -text.length))) || [];
  return { ...tagOf(link), scheme };
}

const isEnd = ({ nextSibling, parentElement }: Element) =>
  !nextSibling && !!parentElement?.matches(`${BLOCKS}, ${PLACES}`);

/**
 * Users also edit texts from other editors, with elements, classes and styles that this editor doesn't know. All of
 * them must survive:
 * - Each node and mark stores its element's tag with all attributes in `attrs.html`, and writes the same tag back.
 * - Unknown blocks become a `box`, or a `line` if they hold only text. Unknown inline elements become a `wrapper` mark,
 *   or an `innerWrapper` mark inside links and mentions. Pictures, videos and empty anchors become an `embed`.
 * - Text without a paragraph gets a `line` in the editor. `data-bare` marks the element around it, and `writeBlock`
 *   removes the line's tag again.
 * - `readText` remembers the original HTML of the outermost blocks. `writeText` returns it for each block that has not
 *   changed.
 *
 * Two things must always be true: a change in one block leaves the HTML of all others as it was, and correcting a word
 * keeps the markup around it. If several nodes or marks match an element, the first one takes it.
 */
export const schema = new Schema({
  nodes: {
    doc: { content: 'block+' },
    text: { group: 'inline' },
    line: createBlockSpec('p', {
      content: 'inline*',
      parseDOM: [{ tag: `p, ${BOXES}`, getAttrs: (box) => !box.querySelector(BLOCKS) && tagOf(box) }],
    }),
    heading: createBlockSpec('h1, h2, h3, h4, h5, h6', { content: 'inline*', defining: true }),
    code: createBlockSpec('pre', { content: 'inline*', whitespace: 'pre' }),
    list: createBlockSpec('ul, ol', { content: 'item+' }),
    item: createElementSpec('li', { content: 'block+', defining: true }),
    table: createBlockSpec('table', {
      content: 'caption? columns* rows+',
      isolating: true,
      selectable: false,
    }),
    caption: createElementSpec('caption', { content: 'inline*' }),
    columns: thing('colgroup', {}),
    rows: createElementSpec('tbody, thead, tfoot', { content: 'row+', isolating: true }),
    row: createElementSpec('tr', { content: 'cell*', isolating: true }),
    cell: createElementSpec('td, th', { content: 'block+', isolating: true }),
    box: createBlockSpec(`blockquote, ${BOXES}`, { content: 'block+' }),
    rule: thing('hr', { group: 'block' }),
    break: {
      inline: true,
      group: 'inline',
      selectable: false,
      linebreakReplacement: true,
      // A `<br>` at the end of a block displays no line break.
      parseDOM: [{ tag: 'br', getAttrs: (br) => !isEnd(br) && null }],
      toDOM: () => ['br'],
    },
    embed: thing(
      'img, picture, video, audio, svg, math, map, meter, progress, wbr, :is(a, span, i):is([id], [name], [class]):empty, [data-player]',
      { inline: true, group: 'inline', selectable: false },
    ),
  },
  marks: {
    // `wrapper` lies around a link and `innerWrapper` inside it. A link in coloured text keeps its own colour, unless the
    // link's text has one.
    wrapper: other('*', 10),
    link: createElementSpec('a', {
      attrs: { html: {}, scheme: { default: null } },
      parseDOM: [{ tag: 'a', getAttrs: readLink }],
    }),
    mention: createElementSpec(MENTION, { inclusive: false }),
    innerWrapper: other(`:is(a, ${MENTION}) *`, 11),
    bold: format('bold', 'b, strong', 'font-weight', /^(bold|[6-9]00)$/),
    italic: format('italic', 'i, em', 'font-style', /^italic$/),
    underline: format('underline', 'u', 'text-decoration', /^underline$/),
  },
});

const reader = Reader.fromSchema(schema);
const writer = DOMSerializer.fromSchema(schema);
const bodyOf = (html: string) => new DOMParser().parseFromString(html, 'text/html').body;

/**
 * The HTML of embedded players, by the `data-player` attribute in the text. The editor displays only a player's
 * address. A window that doesn't know the player writes the address as text.
 */
const players = new Map<string, string>();

/** The original HTML of the outermost blocks. */
const came = new WeakMap<Node, string>();
/** Numbers the outermost blocks, to find their original HTML after the text has been sanitised. */
const CAME = 'data-came';

const isBlock = (part: ChildNode): part is HTMLElement => part instanceof HTMLElement && part.matches(BLOCKS);

export function readText(html: string): Node {
  const body = bodyOf(html);
  const originals = [...body.childNodes].filter(isBlock).map((block, i) => {
    const { outerHTML } = block;
    block.setAttribute(CAME, String(i));
    return outerHTML;
  });
  for (const player of body.querySelectorAll('iframe, embed, object')) {
    const address = escapeHtml(player.getAttribute('src') ?? player.localName);
    const name = encodeURIComponent(player.outerHTML);
    players.set(name, player.outerHTML);
    player.outerHTML = `<span data-player="${name}">${address}</span>`;
  }
  const safe = harmlessBody(body.innerHTML);
  const blocks: Node[] = [];
  let from = 0;
  safe.childNodes.forEach((part, i) => {
    // Text and inline elements between two blocks share a line.
    if (!isBlock(part) && part.nextSibling && !isBlock(part.nextSibling)) return;
    const id = isBlock(part) && part.getAttribute(CAME);
    if (id) part.removeAttribute(CAME);
    // Each block is parsed by itself. Otherwise a block could get the original HTML of another one.
    const { children } = reader.parse(safe, { from, to: i + 1 });
    from = i + 1;
    if (isBlock(part) && children.length === 1)
      came.set(children[0], id ? originals[Number(id)] : part.outerHTML);
    if (isBlock(part) || children.some(({ content }) => content.size)) blocks.push(...children);
  });
  return schema.nodes.doc.createAndFill(null, blocks)!;
}

/** Writes one of the outermost blocks as HTML. */
function writeBlock(block: Node): string {
  const sheet = elementOf({ attrs: { html: '<div></div>' } });
  sheet.append(writer.serializeNode(block));
  for (const line of sheet.querySelectorAll('[data-bare] > p')) {
    if (line.attributes.length) continue;
    if (line.nextElementSibling?.matches('p')) line.append(document.createElement('br'));
    line.replaceWith(...line.childNodes);
  }
  for (const name of ['data-bare', 'data-pm-slice'])
    for (const place of sheet.querySelectorAll(`[${name}]`)) place.removeAttribute(name);
  for (const line of sheet.querySelectorAll(`:is(${BLOCKS}):empty:not(hr)`))
    line.append(document.createElement('br'));
  for (const player of sheet.querySelectorAll<HTMLElement>('[data-player]'))
    player.outerHTML = players.get(player.dataset.player!) ?? player.innerHTML;
  // Browsers display several ordinary spaces as one.
  return sheet.innerHTML.replace(/<pre.*?<\/pre>| (?= [^<>]*(?:<|$))/gs, (part) =>
    part === ' ' ? '&nbsp;' : part,
  );
}

/** Returns HTML that looks the same in `spanHTML`, or an empty string if nothing in it is visible. */
export function writeText(text: Node): string {
  const html = text.children
    .map((block) => came.get(block) ?? writeBlock(block))
    .join('')
    // Empty lines at the end are not part of the text.
    .replace(/(<p><br><\/p>)+$/, '');
  return text.textContent.trim() || /<(img|hr|table|video|audio|iframe)\b/.test(html) ? html : '';
}

/**
 * Styles that pasted text keeps. Fonts, colours and all others are removed, so that it looks like the text around it.
 */
const KEPT_STYLES = [
  'font-weight',
  'font-style',
  'text-decoration',
  'text-align',
  'vertical-align',
  'white-space',
  'list-style-type',
];

const keptStyle = ({ localName, style, parentElement }: HTMLElement): string => {
  // A value such as "normal" has an effect only inside formatted text.
  const isWithin = !!parentElement?.closest('b, strong, i, em, u, [style*="bold"], [style*="italic"]');
  return (
    KEPT_STYLES.map((name) => [name, style.getPropertyValue(name)])
      // Headings are bold without a style. They keep only their alignment.
      .filter(([name]) => name === 'text-align' || !/^h\d$/.test(localName))
      .map(([name, value]) => [name, value.replace(/^[6-9]00$/, 'bold')])
      // A line that never wraps would be wider than a phone's screen.
      .map(([name, value]) => [name, value === 'pre' ? 'pre-wrap' : value.replace('nowrap', 'normal')])
      .filter(([, value]) => isWithin || !NONE.test(value))
      .map((part) => part.join(': '))
      .join(';')
  );
};

type List = HTMLOListElement | HTMLUListElement;

/**
 * Creates an empty list whose first item displays the given bullet or number. Returns `undefined` for numbers that no
 * list can display, such as "1.1.".
 */
function beginList(sign: string): List | undefined {
  if (/^[^\dA-Z]?$/.test(sign)) return document.createElement('ul');
  const [, number, letter] = /^(?:([1-9]\d*)|([a-z]))[.)]$/i.exec(sign) ?? [];
  if (!number && !letter) return undefined;
  const list = document.createElement('ol');
  if (letter) list.type = letter < 'a' ? 'A' : 'a';
  const start = letter ? parseInt(letter, 36) - 9 : Number(number);
  if (start > 1) list.start = start;
  return list;
}

/** Whether the new list continues the numbers of the list above. Then its items are added to that list. */
const continues = (above: List | undefined, list: List): above is List =>
  above?.localName === list.localName &&
  above.type === list.type &&
  (!('start' in above && 'start' in list) || above.start + above.childElementCount === list.start);

/**
 * Word processors copy a list as paragraphs, each beginning with its bullet or number. These paragraphs become a list
 * with the same numbers. HTML lists can't display numbers such as "1.1." or "Art. 2º". If a list has one, all its
 * numbers stay in the text, because other sentences refer to them.
 */
function makeLists(body: HTMLElement): void {
  const lines = [...body.querySelectorAll('[style*="mso-list:Ignore"]')].flatMap((sign) => {
    const line = sign.closest('[style*="level"]');
    const [, id, level] = /(\w+)\s+level(\d)/.exec(line?.getAttribute('style') ?? '') ?? [];
    const text = sign.textContent.trim();
    return line ? { sign, line, id, level: Number(level), text, list: beginList(text) } : [];
  });
  /** The ids of lists whose numbers stay in the text. */
  const asText = new Set(lines.filter(({ list }) => !list).map(({ id }) => id));
  /** The lists that contain the previous line, by level. */
  const open: (List | undefined)[] = [];
  for (const { sign, line, id, level, text, list } of lines) {
    if (!list || !line.matches('p') || (list.matches('ol') && asText.has(id))) {
      sign.replaceWith(`${text} `);
      continue;
    }
    if (line.previousElementSibling !== open.find(Boolean)) open.length = 0;
    open.length = level + 1;
    if (!continues(open[level], list)) {
      const item = open.slice(0, level).filter(Boolean).at(-1)?.lastElementChild;
      if (item) item.append(list);
      else line.before(list);
      open[level] = list;
    }
    const item = document.createElement('li');
    sign.remove();
    item.append(...line.childNodes);
    open[level].append(item);
    line.remove();
  }
}

export function cleanPasted(html: string): string {
  const body = bodyOf(safeHtml(html));
  const own = body.querySelector<HTMLElement>('[data-pm-slice]');
  if (own) {
    // Text copied from this editor keeps its styles. The list of surrounding elements is removed, because the editor
    // would insert them without sanitising them.
    own.dataset.pmSlice = own.dataset.pmSlice!.replace(/\[.*/, '[]');
    return body.innerHTML;
  }
  makeLists(body);
  // The classes of other pages may have a different style in this app.
  for (const element of body.querySelectorAll(`[class]:not(${MENTION}, .wikipage)`))
    element.removeAttribute('class');
  for (const element of body.querySelectorAll<HTMLElement>('[style]:not(img, svg, svg *), [bgcolor], font')) {
    // Some word processors wrap everything that is copied in a `<b>` element with a normal font weight.
    if (element.matches('font') || (element.matches('b') && NONE.test(element.style.fontWeight)))
      element.replaceWith(...element.childNodes);
    element.style.cssText = keptStyle(element);
    element.removeAttribute('bgcolor');
  }
  return body.innerHTML;
}
