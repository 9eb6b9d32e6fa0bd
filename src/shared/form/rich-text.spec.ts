import { expect, it } from 'vitest';
import { readText, schema, writeText } from './rich-text';

/** Written anew as a whole, as if somebody had changed it. */
const rewritten = (html: string) =>
  writeText(
    schema.node('doc', null, [schema.node('box', { html: '<section></section>' }, readText(html).content)]),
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
])('a text keeps what others have written into it when a word of it is mended: %s', (html) => {
  expect(rewritten(html)).toBe(`<section>${html}</section>`);
});

it('what nobody changes stays to the letter, also what the app does not show', () => {
  const film = '<div style="position: relative;"><iframe src="https://player.example.org/1"></iframe></div>';
  const others = `${film}<div><style>p { color: red }</style><p></p><a href="#fim">a  b</a><input></div>`;
  const text = readText(`<p>a</p>${others}`);
  const changed = text.replace(
    1,
    2,
    schema.node('doc', null, [schema.node('line', null, [schema.text('b')])]).slice(1, 2),
  );
  expect(writeText(changed)).toBe(`<p>b</p>${others}`);
});

it('a player between the lines, which gets one of its own, leaves the others to the letter', () => {
  const player = '<iframe src="https://player.example.org/1"></iframe>';
  const link = '<p></p><p>c <a href="/d" target="_top">d</a></p>';
  const text = readText(`<p>a</p>\n${player}\n${link}`);
  const changed = text.replace(1, 2, schema.node('doc', null, [schema.node('line')]).slice(1, 1));
  expect(writeText(changed)).toBe(`<p><br></p><p>${player}</p>${link}`);
});

it('a player that was copied in another window is its address, and no other player', () => {
  readText('<p><iframe src="https://player.example.org/1"></iframe></p>');
  const copied = 'a <span data-player="0">https://player.example.org/2</span>';
  expect(rewritten(copied)).toBe('<section><p>a https://player.example.org/2</p></section>');
});
