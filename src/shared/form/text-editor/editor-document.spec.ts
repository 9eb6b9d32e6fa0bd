import { Slice } from 'prosemirror-model';
import { expect, it } from 'vitest';
import { convertEditorDocumentToHtml, parseHtmlForEditor, schema } from './editor-document';

/** Converts the text to HTML as if the user had changed every block. */
const rewriteText = (html: string) =>
  convertEditorDocumentToHtml(
    schema.node('doc', null, [
      schema.node('box', { html: '<section></section>' }, parseHtmlForEditor(html).content),
    ]),
  );

it.each([
  '<p class="lead" id="inicio" style="text-align: center;">A <span style="color: red;">b</span> c<br>d</p>',
  '<p>H<sub>2</sub>O <strong>a</strong> <font color="#ff0000">b</font> <code>c</code></p>',
  '<p><span class="directory-mention 12">Bruno Lima</span> e <span class="hashtag">#safra</span></p>',
  '<p><span style="color: #333;">A <a href="/b">b</a> <span class="hashtag">#c</span> <a href="/d"><span style="color: red;">d</span></a></span></p>',
  '<p>a <b style="font-weight: normal;">b</b></p>',
  '<ol start="3"><li>a<ul><li>b</li></ul></li><li><p>c</p><p>d</p></li></ol>',
  '<div class="caixa"><h3>a</h3><div>b</div><blockquote>c</blockquote></div>',
  '<table border="1"><caption>a</caption><colgroup><col><col></colgroup><thead><tr><th>b</th><th>c</th></tr></thead><tbody><tr><td colspan="2">d</td></tr></tbody></table>',
  '<figure class="foto"><img src="/a.jpg" alt="a"><figcaption>b</figcaption></figure>',
  '<p>a <video src="/a.mp4" controls=""></video><iframe src="https://player.example.org/1"></iframe></p>',
])('changing a word in the rich text editor keeps the markup around the word: %s', (html) => {
  expect(rewriteText(html)).toBe(`<section>${html}</section>`);
});

it('when the user edits one paragraph, the HTML of all other paragraphs stays the same', () => {
  const film = '<div style="position: relative;"><iframe src="https://player.example.org/1"></iframe></div>';
  const others = `${film}<div><style>p { color: red }</style><p></p><a href="#fim">a  b</a><input></div>`;
  const text = parseHtmlForEditor(`<p>a</p>${others}`);
  const changed = text.replace(
    1,
    2,
    schema.node('doc', null, [schema.node('line', null, [schema.text('b')])]).slice(1, 2),
  );
  expect(convertEditorDocumentToHtml(changed)).toBe(`<p>b</p>${others}`);
});

it('when the user edits the line above a video player, the HTML of the line below the player stays the same', () => {
  const player = '<iframe src="https://player.example.org/1"></iframe>';
  const link = '<p></p><p>c <a href="/d" target="_top">d</a></p>';
  const text = parseHtmlForEditor(`<p>a</p>\n${player}\n${link}`);
  const changed = text.replace(1, 2, schema.node('doc', null, [schema.node('line')]).slice(1, 1));
  expect(convertEditorDocumentToHtml(changed)).toBe(`<p><br></p><p>${player}</p>${link}`);
});

it('a video player copied from another window is pasted as its web address', () => {
  parseHtmlForEditor('<p><iframe src="https://player.example.org/1"></iframe></p>');
  const copied = 'a <span data-player="0">https://player.example.org/2</span>';
  expect(rewriteText(copied)).toBe('<section><p>a https://player.example.org/2</p></section>');
});

it.each([
  ['<p>Um</p>&nbsp;<p>Dois</p><strong></strong><p>Fim</p>', '<p>m</p><p>&nbsp;</p><p>Dois</p><p>Fim</p>'],
  [
    '<p>Um</p><strong> </strong><p>Dois</p><span><p>Três</p><p>Quatro</p></span><p>Fim</p>',
    '<p>m</p><p>Dois</p><p><span>Três</span></p><p><span>Quatro</span></p><p>Fim</p>',
  ],
])('deleting a letter keeps the text of all other lines: %s', (html, changed) => {
  expect(convertEditorDocumentToHtml(parseHtmlForEditor(html).replace(1, 2, Slice.empty))).toBe(changed);
});
