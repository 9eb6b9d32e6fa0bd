import {
  DOMParser as Reader,
  DOMSerializer,
  Fragment,
  type MarkSpec,
  type Node,
  type NodeSpec,
  Schema,
} from 'prosemirror-model';
import { safeHtml } from '../text/safe-html';

/** Elements that are a line, or hold lines. */
const BOXES =
  'address, article, aside, center, dd, details, div, dl, dt, figcaption, figure, footer, header, main, nav, section, summary';
const BLOCKS = `p, h1, h2, h3, h4, h5, h6, pre, blockquote, ul, ol, table, hr, ${BOXES}`;

/** Formats that styles say, too. */
const STYLED =
  /(font-weight:\s*(bold|[6-9]00)|font-style:\s*italic|text-decoration:\s*underline)\s*(;\s*|$)/g;

/** What others have written into an element stays there, whether the editor knows it or not. */
const looksOf = ({ localName, attributes }: Element) => ({
  tag: localName,
  html: Object.fromEntries(
    [...attributes]
      .filter(({ name }) => !name.startsWith('data-pm'))
      .map(({ name, value }) => [name, name === 'style' ? value.replace(STYLED, '') : value]),
  ),
});
type Looks = ReturnType<typeof looksOf>;

const looks = (tags: string) => ({ tag: { default: /\w+/.exec(tags)![0] }, html: { default: {} } });

const element = (tags: string, spec: NodeSpec): NodeSpec => ({
  group: 'block',
  attrs: looks(tags),
  parseDOM: [{ tag: tags, getAttrs: looksOf }],
  toDOM: ({ attrs }) => [(attrs as Looks).tag, (attrs as Looks).html, 0],
  ...spec,
});

/** Holds lines, or text without a line's element. */
const place = (tags: string, spec: NodeSpec): NodeSpec =>
  element(tags, {
    content: 'block+',
    attrs: { ...looks(tags), isBare: { default: true }, colspan: { default: 1 }, rowspan: { default: 1 } },
    parseDOM: [
      {
        tag: tags,
        getAttrs: (place) => ({
          ...looksOf(place),
          isBare: place.hasAttribute('data-pm-bare') || !place.querySelector(':scope > p'),
          colspan: Number(place.getAttribute('colspan')) || 1,
          rowspan: Number(place.getAttribute('rowspan')) || 1,
        }),
      },
    ],
    toDOM: ({ attrs: { tag, html, isBare, colspan, rowspan } }) => [
      tag as string,
      {
        ...(html as object),
        colspan: colspan > 1 ? (colspan as number) : null,
        rowspan: rowspan > 1 ? (rowspan as number) : null,
        'data-pm-bare': isBare ? '' : null,
      },
      0,
    ],
    ...spec,
  });

const elementOf = (html: string): HTMLElement => {
  const holder = document.createElement('template');
  holder.innerHTML = html;
  return holder.content.firstElementChild as HTMLElement;
};

/** Is shown, moved and deleted as a whole. */
const thing = (tags: string, spec: NodeSpec): NodeSpec => ({
  attrs: { html: {} },
  parseDOM: [{ tag: tags, priority: 60, getAttrs: ({ outerHTML }) => ({ html: outerHTML }) }],
  toDOM: ({ attrs }) => elementOf(attrs.html as string),
  ...spec,
});

const format = (tags: string, spec: MarkSpec = {}): MarkSpec => ({
  attrs: looks(tags),
  parseDOM: [{ tag: tags, getAttrs: looksOf }],
  toDOM: ({ attrs }) => [(attrs as Looks).tag, (attrs as Looks).html, 0],
  ...spec,
});

/** A format that styles can give, too, or take away from words within it. */
function styled(name: string, tags: string, style: string, values: RegExp): MarkSpec {
  return format(tags, {
    parseDOM: [
      { tag: tags, getAttrs: looksOf },
      { style, getAttrs: (value) => values.test(value) && null },
      {
        style,
        getAttrs: (value) => /^(normal|400|none)$/.test(value) && null,
        clearMark: ({ type }) => type.name === name,
      },
    ],
  });
}

/** Every kind of element that a text can hold; the first that fits takes it. */
export const schema = new Schema({
  nodes: {
    doc: { content: 'block+' },
    text: { group: 'inline' },
    line: element('p', {
      content: 'inline*',
      parseDOM: [
        {
          tag: `p, ${BOXES}`,
          getAttrs: (box) => !box.querySelector(BLOCKS) && looksOf(box),
        },
      ],
    }),
    heading: element('h1, h2, h3, h4, h5, h6', { content: 'inline*', defining: true }),
    code: element('pre', { content: 'inline*', whitespace: 'pre' }),
    list: element('ul, ol', { content: 'item+' }),
    item: place('li', { group: '', defining: true }),
    table: element('table', { content: 'caption? columns* rows+', isolating: true, selectable: false }),
    caption: element('caption', { content: 'inline*', group: '' }),
    columns: thing('colgroup', {}),
    rows: element('tbody, thead, tfoot', { content: 'row+', group: '', tableRole: 'table' }),
    row: element('tr', { content: 'cell*', group: '', tableRole: 'row' }),
    cell: place('td, th', { group: '', tableRole: 'cell', isolating: true }),
    box: place(`blockquote, ${BOXES}`, {}),
    rule: thing('hr', { group: 'block' }),
    break: {
      inline: true,
      group: 'inline',
      selectable: false,
      linebreakReplacement: true,
      parseDOM: [
        // The last one of a line only holds it open.
        {
          tag: 'br',
          ignore: true,
          getAttrs: (end) =>
            !end.nextSibling && !!end.parentElement?.matches(`li, td, th, ${BLOCKS}`) && null,
        },
        { tag: 'br' },
      ],
      toDOM: () => ['br'],
    },
    thing: thing(
      'img, picture, video, audio, svg, math, map, meter, progress, wbr, :is(a, span):is([id], [name]):empty, [data-player]',
      { inline: true, group: 'inline' },
    ),
  },
  marks: {
    link: format('a', { inclusive: false }),
    mention: format('span:is(.directory-mention, .hashtag, .more-description)', { inclusive: false }),
    other: {
      ...format('span'),
      excludes: '',
      parseDOM: [
        {
          tag: '*',
          priority: 10,
          getAttrs: (word) => {
            const looks = looksOf(word);
            return (looks.tag !== 'span' || !!Object.values(looks.html).join('')) && looks;
          },
        },
      ],
    },
    bold: styled('bold', 'b:not([style*="normal"]), strong', 'font-weight', /^(bold|[6-9]00)$/),
    italic: styled('italic', 'i, em', 'font-style', /^italic$/),
    underline: styled('underline', 'u', 'text-decoration', /^underline/),
  },
});

const reader = Reader.fromSchema(schema);
const writer = DOMSerializer.fromSchema(schema);
const bodyOf = (html: string) => new DOMParser().parseFromString(html, 'text/html').body;

/** Other sites' players, which the app does not show: the text has their address in their place. */
const players: string[] = [];

/**
 * The text's outermost elements as HTML: only those that somebody changes are written anew. The others stay as they
 * came, and typing in a long text costs no more than in a short one.
 */
const written = new WeakMap<Node, string>();

/** A text from the server. */
export function readText(html: string): Node {
  const body = bodyOf(html);
  for (const player of body.querySelectorAll('iframe, embed, object')) {
    const place = document.createElement('span');
    place.dataset.player = String(players.push(player.outerHTML) - 1);
    place.textContent = player.getAttribute('src') ?? player.localName;
    player.replaceWith(place);
  }
  const safe = bodyOf(safeHtml(body.innerHTML));
  const text = reader.parse(safe);
  const blocks = [...safe.childNodes].filter((part) => part instanceof Element || part.textContent?.trim());
  if (
    blocks.length === text.childCount &&
    blocks.every((block): block is Element => block instanceof Element && block.matches(BLOCKS))
  )
    for (const [i, block] of blocks.entries())
      if (!block.querySelector('[data-player]')) written.set(text.child(i), block.outerHTML);
  return text;
}

/** Nothing loads here. */
const { body: sheet } = document.implementation.createHTMLDocument();

/** One of the text's outermost elements as HTML. */
function writeBlock(block: Node): string {
  sheet.replaceChildren();
  writer.serializeFragment(Fragment.from(block), { document: sheet.ownerDocument }, sheet);
  for (const player of sheet.querySelectorAll<HTMLElement>('[data-player]'))
    player.outerHTML = players[Number(player.dataset.player)] ?? '';
  for (const line of sheet.querySelectorAll('[data-pm-bare] > p')) {
    if (line.attributes.length) continue;
    if (line.nextElementSibling?.matches('p')) line.append(document.createElement('br'));
    line.replaceWith(...line.childNodes);
  }
  for (const place of sheet.querySelectorAll('[data-pm-bare]')) place.removeAttribute('data-pm-bare');
  for (const line of sheet.querySelectorAll(`:is(${BLOCKS}):empty:not(hr)`))
    line.append(document.createElement('br'));
  // Browsers show one space of several.
  return sheet.innerHTML.replace(/ (?= [^<>]*(?:<|$))/g, '&nbsp;');
}

/** The text as HTML that looks the same in `spanHTML`; without text and pictures it is empty. */
export function writeText(text: Node): string {
  const blocks = text.children.map((block) => {
    const html = written.get(block) ?? writeBlock(block);
    written.set(block, html);
    return html;
  });
  // The last lines are those that the writer could have gone on in.
  const html = blocks.join('').replace(/(<p><br><\/p>)+$/, '');
  return text.textContent.trim() || /<(img|hr|table|video|audio|iframe)\b/.test(html) ? html : '';
}

/** Pasted HTML, in the font of the text around it. */
export function cleanPasted(html: string): string {
  const body = bodyOf(safeHtml(html));
  // Some word processors wrap all that they copy into bold letters that are none.
  for (const wrapper of body.querySelectorAll('b[style*="normal"]'))
    wrapper.replaceWith(...wrapper.childNodes);
  for (const { dataset, style } of body.querySelectorAll<HTMLElement>('[style], [data-pm-slice]')) {
    for (const font of ['font-family', 'font-size', 'line-height']) style.removeProperty(font);
    // The editor would trust the elements that it names.
    dataset.pmSlice &&= dataset.pmSlice.replace(/\[.*/, '[]');
  }
  return body.innerHTML;
}
