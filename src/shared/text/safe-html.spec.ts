import { expect, it } from 'vitest';
import { keepHtmlIfTextUnchanged, matchesTypedText, toEditableText, toPlainText } from './safe-html';

it.each([
  ['unchanged', 'Olá <nome>, 3 < 5 & 7\n\nAté já'],
  ['as HTML', 'Olá &lt;nome&gt;, 3 &lt; 5 &amp; 7<br><br>Até já'],
  ['as paragraphs', '<p>Olá &lt;nome&gt;, 3 &lt; 5 &amp; 7</p><br><p>Até já</p>'],
])('text that the server returns %s is converted back to the typed text', (_, stored) => {
  const text = 'Olá <nome>, 3 < 5 & 7\n\nAté já';
  expect(toPlainText(stored)).toBe(text);
  expect(matchesTypedText(stored, text)).toBe(true);
});

it('a text with HTML code is recognised if the server returns it as plain text', () => {
  const text = 'Use <b>negrito</b> & "R&amp;D"';
  expect(matchesTypedText(text, text)).toBe(true);
});

it.each([
  ['Um &lt;b&gt;<br>Dois', 'Um <b>\nDois'],
  ['<p>Um &amp; dois</p>', 'Um & dois'],
  [
    '<span class="hashtag">#a</span> <a href="https://b.c/d" target="_blank">https://b.c/d</a>',
    '#a https://b.c/d',
  ],
  ['<a href="https://b.c/d">mapa</a>'],
  ['<p>Um</p><p>Dois</p>'],
  ['Um <span class="directory-mention 2">Bruno</span>'],
  ['<p><img src="/a.png"></p>'],
])('the text %s stays unchanged if the user saves it without editing', (stored, text = stored) => {
  expect(toEditableText(stored)).toBe(text);
  expect(keepHtmlIfTextUnchanged(text, stored)).toBe(stored);
  expect(keepHtmlIfTextUnchanged('', stored)).toBe('');
});
