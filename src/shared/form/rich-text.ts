import {
  DOMParser as Reader,
  DOMSerializer,
  type MarkSpec,
  type Node,
  type NodeSpec,
  Schema,
} from 'prosemirror-model';
import { escapeHtml, harmlessBody, safeHtml } from '../text/safe-html';

/** Elements that are a line, or hold lines. */
const BOXES =
  'address, article, aside, center, dd, details, div, dl, dt, figcaption, figure, footer, header, main, nav, section, summary';
const BLOCKS = `p, h1, h2, h3, h4, h5, h6, pre, blockquote, ul, ol, table, hr, ${BOXES}`;
/** Elements with lines, or with text that is in none. */
const PLACES = `li, td, th, blockquote, ${BOXES}`;
const MENTION = 'span:is(.directory-mention, .hashtag, .more-description)';

/** Formats that a style says, too. */
const STYLED =
  /(font-weight:\s*(bold|[6-9]00)|font-style:\s*italic|text-decoration:\s*underline)\s*(;\s*|(?="))/g;

/** An element's tag stays as others have written it, whether the editor knows it or not. */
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

/** Long texts have few different ones, and to read each anew would take as long as all the rest. */
const known = new Map<unknown, HTMLElement>();

const element = <Spec extends NodeSpec | MarkSpec>(tags: string, spec: Spec) => ({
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

const block = (tags: string, spec: NodeSpec) => element(tags, { group: 'block', ...spec });

/** Is shown, moved and deleted as a whole. */
const thing = (tags: string, spec: NodeSpec): NodeSpec => ({
  attrs: { html: {} },
  parseDOM: [{ tag: tags, priority: 60, getAttrs: ({ outerHTML }) => ({ html: outerHTML }) }],
  toDOM: elementOf,
  ...spec,
});

const NONE = /^(normal|[1-5]00|none|start)$/;

/** A format that styles can give, too, or take away from its own element and from words within it. */
const format = (name: string, tags: string, style: string, values: RegExp): MarkSpec =>
  element(tags, {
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

/** Whatever else others have put around words. */
const other = (tags: string, priority: number): MarkSpec =>
  element('span', { excludes: '', parseDOM: [{ tag: tags, priority, getAttrs: tagOf }] });

/**
 * A link and the scheme that its text leaves out of its address, such as "mailto:". Empty if the text is the whole address,
 * `null` if it is something else.
 */
export function readLink(link: HTMLElement) {
  const [address, text] = [link.getAttribute('href') ?? '', link.textContent];
  const [scheme = null] =
    (text && address.endsWith(text) && /^(\w+:\/*)?$/.exec(address.slice(0, -text.length))) || [];
  return { ...tagOf(link), scheme };
}

const isEnd = ({ nextSibling, parentElement }: Element) =>
  !nextSibling && !!parentElement?.matches(`${BLOCKS}, ${PLACES}`);

/** Every kind of element that a text can hold; the first that fits takes it. */
export const schema = new Schema({
  nodes: {
    doc: { content: 'block+' },
    text: { group: 'inline' },
    line: block('p', {
      content: 'inline*',
      parseDOM: [{ tag: `p, ${BOXES}`, getAttrs: (box) => !box.querySelector(BLOCKS) && tagOf(box) }],
    }),
    heading: block('h1, h2, h3, h4, h5, h6', { content: 'inline*', defining: true }),
    code: block('pre', { content: 'inline*', whitespace: 'pre' }),
    list: block('ul, ol', { content: 'item+' }),
    item: element('li', { content: 'block+', defining: true }),
    table: block('table', { content: 'caption? columns* rows+', isolating: true, selectable: false }),
    caption: element('caption', { content: 'inline*' }),
    columns: thing('colgroup', {}),
    rows: element('tbody, thead, tfoot', { content: 'row+', isolating: true }),
    row: element('tr', { content: 'cell*', isolating: true }),
    cell: element('td, th', { content: 'block+', isolating: true }),
    box: block(`blockquote, ${BOXES}`, { content: 'block+' }),
    rule: thing('hr', { group: 'block' }),
    break: {
      inline: true,
      group: 'inline',
      selectable: false,
      linebreakReplacement: true,
      // The last one of a line only holds it open.
      parseDOM: [{ tag: 'br', getAttrs: (br) => !isEnd(br) && null }],
      toDOM: () => ['br'],
    },
    thing: thing(
      'img, picture, video, audio, svg, math, map, meter, progress, wbr, :is(a, span, i):is([id], [name], [class]):empty, [data-player]',
      { inline: true, group: 'inline', selectable: false },
    ),
  },
  marks: {
    // Around a link, and further down within it: in a coloured text it keeps its own colour, unless its words have one.
    other: other('*', 10),
    link: element('a', {
      attrs: { html: {}, scheme: { default: null } },
      parseDOM: [{ tag: 'a', getAttrs: readLink }],
    }),
    mention: element(MENTION, { inclusive: false }),
    within: other(`:is(a, ${MENTION}) *`, 11),
    bold: format('bold', 'b, strong', 'font-weight', /^(bold|[6-9]00)$/),
    italic: format('italic', 'i, em', 'font-style', /^italic$/),
    underline: format('underline', 'u', 'text-decoration', /^underline$/),
  },
});

const reader = Reader.fromSchema(schema);
const writer = DOMSerializer.fromSchema(schema);
const bodyOf = (html: string) => new DOMParser().parseFromString(html, 'text/html').body;

/** Other sites' players, which the app does not show: the text has their address, all that other windows know. */
const players = new Map<string, string>();

/** The outermost elements of texts as they came: those that nobody changes go back so. */
const came = new WeakMap<Node, string>();
/** Tells them while the text is cleaned. */
const CAME = 'data-came';

const isBlock = (part: ChildNode): part is HTMLElement => part instanceof HTMLElement && part.matches(BLOCKS);

/** A text from the server. */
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
    // Text and inline elements side by side share a line.
    if (!isBlock(part) && part.nextSibling && !isBlock(part.nextSibling)) return;
    const id = isBlock(part) && part.getAttribute(CAME);
    if (id) part.removeAttribute(CAME);
    // Each block is parsed by itself, so that it can't get the original of another one.
    const { children } = reader.parse(safe, { from, to: i + 1 });
    from = i + 1;
    if (isBlock(part) && children.length === 1)
      came.set(children[0], id ? originals[Number(id)] : part.outerHTML);
    if (isBlock(part) || children.some(({ content }) => content.size)) blocks.push(...children);
  });
  return schema.nodes.doc.createAndFill(null, blocks)!;
}

/** One of the text's outermost elements as HTML. */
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
  // Browsers show one space of several.
  return sheet.innerHTML.replace(/<pre.*?<\/pre>| (?= [^<>]*(?:<|$))/gs, (part) =>
    part === ' ' ? '&nbsp;' : part,
  );
}

/** The text as HTML that looks the same in `spanHTML`; without text and pictures it is empty. */
export function writeText(text: Node): string {
  const html = text.children
    .map((block) => came.get(block) ?? writeBlock(block))
    .join('')
    // The last lines are those that the writer could have gone on in.
    .replace(/(<p><br><\/p>)+$/, '');
  return text.textContent.trim() || /<(img|hr|table|video|audio|iframe)\b/.test(html) ? html : '';
}

/** The styles that pasted text keeps. In everything else it looks like the text around it. */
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
  // A value such as "normal" changes something only within formatted text.
  const isWithin = !!parentElement?.closest('b, strong, i, em, u, [style*="bold"], [style*="italic"]');
  return (
    KEPT_STYLES.map((name) => [name, style.getPropertyValue(name)])
      // Headings are bold by themselves.
      .filter(([name]) => name === 'text-align' || !/^h\d$/.test(localName))
      .map(([name, value]) => [name, value.replace(/^[6-9]00$/, 'bold')])
      // A line that never wraps would leave a phone's screen.
      .map(([name, value]) => [name, value === 'pre' ? 'pre-wrap' : value.replace('nowrap', 'normal')])
      .filter(([, value]) => isWithin || !NONE.test(value))
      .map((part) => part.join(': '))
      .join(';')
  );
};

type List = HTMLOListElement | HTMLUListElement;

/** An empty list whose first item will show the bullet or number, or `undefined` if no list can show it. */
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

/** Whether the next item of the list above would show the number that the new list begins with. */
const continues = (above: List | undefined, list: List): above is List =>
  above?.localName === list.localName &&
  above.type === list.type &&
  (!('start' in above && 'start' in list) || above.start + above.childElementCount === list.start);

/**
 * Word processors copy a list as paragraphs, each beginning with its bullet or number. They become a list that shows the
 * same numbers. No list can show "1.1." or "Art. 2º": all numbers of such a list stay in the text as they were written,
 * because sentences refer to them.
 */
function makeLists(body: HTMLElement): void {
  const lines = [...body.querySelectorAll('[style*="mso-list:Ignore"]')].flatMap((sign) => {
    const line = sign.closest('[style*="level"]');
    const [, id, level] = /(\w+)\s+level(\d)/.exec(line?.getAttribute('style') ?? '') ?? [];
    const text = sign.textContent.trim();
    return line ? { sign, line, id, level: Number(level), text, list: beginList(text) } : [];
  });
  /** Lists with a number that only text can show. */
  const asText = new Set(lines.filter(({ list }) => !list).map(({ id }) => id));
  /** The lists that the previous line is in, by level. */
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
    // What comes from such a text keeps its looks, but the editor would trust the elements that it names.
    own.dataset.pmSlice = own.dataset.pmSlice!.replace(/\[.*/, '[]');
    return body.innerHTML;
  }
  makeLists(body);
  // Here they would mean something else.
  for (const element of body.querySelectorAll(`[class]:not(${MENTION}, .wikipage)`))
    element.removeAttribute('class');
  for (const element of body.querySelectorAll<HTMLElement>('[style]:not(img, svg, svg *), [bgcolor], font')) {
    // Some word processors wrap all that is copied from them into bold letters that are none.
    if (element.matches('font') || (element.matches('b') && NONE.test(element.style.fontWeight)))
      element.replaceWith(...element.childNodes);
    element.style.cssText = keptStyle(element);
    element.removeAttribute('bgcolor');
  }
  return body.innerHTML;
}
