import { expect, it } from 'vitest';
import { convertEditorDocumentToHtml, parseHtmlForEditor, schema } from './editor-document';
import { cleanPastedHtml } from './pasting';

it.each([
  ['1 1. a | 1 2. b', '<ol><li>a</li><li>b</li></ol>'],
  [
    '1 1. a | 2 a) b | 2 b) c | 1 2. d',
    '<ol><li>a<ol type="a"><li>b</li><li>c</li></ol></li><li>d</li></ol>',
  ],
  ['1 3. a | 1 1. b | 2 · c', '<ol start="3"><li>a</li></ol><ol><li>b<ul><li>c</li></ul></li></ol>'],
  ['1 1. a | 2 1.1. b | 2 · c | 1 2. d', '<p>1. a</p><p>1.1. b</p><ul><li>c</li></ul><p>2. d</p>'],
  ['1 I. a | 1 II. b', '<p>I. a</p><p>II. b</p>'],
  ['1 Art.1º a | 1 Art.2º b', '<p>Art.1º a</p><p>Art.2º b</p>'],
])('a numbered list pasted from a word processor keeps its numbers: %s', (lines, html) => {
  const copied = lines.split(' | ').map((line) => {
    const [level, number, text] = line.split(' ');
    return `<p style="mso-list:l0 level${level} lfo1"><span style="mso-list:Ignore">${number}<span>&nbsp; </span></span>${text}</p>`;
  });
  const pasted = parseHtmlForEditor(cleanPastedHtml(copied.join('\n')));
  // Inside a new box, the blocks are converted to HTML again. Otherwise their original HTML would be returned.
  const box = schema.node('box', { html: '<section></section>' }, pasted.content);
  expect(convertEditorDocumentToHtml(schema.node('doc', null, [box]))).toBe(`<section>${html}</section>`);
});

it('text copied in Safari gets normal spaces', () => {
  const copied = '<p>Bom<span class="Apple-converted-space">&nbsp;</span>dia</p>';
  expect(cleanPastedHtml(copied)).toBe('<p>Bom dia</p>');
});
