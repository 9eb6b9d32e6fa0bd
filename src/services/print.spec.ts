import { TestBed } from '@angular/core/testing';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { PrintService } from './print';

const shown = { document: document.implementation.createHTMLDocument(), print: vi.fn() };
const open = vi.fn<() => typeof shown | null>(() => shown);
const service = () => TestBed.inject(PrintService);

beforeEach(() => {
  vi.clearAllMocks();
  vi.stubGlobal('open', open);
  shown.document.body.replaceChildren();
});
afterEach(() => vi.unstubAllGlobals());

it('shows a picture by its address, whatever that holds, and prints only when asked', () => {
  service().printToBrowser('https://files.example/a.jpg?"><script>alert(1)</script>', true);
  const { body } = shown.document;
  expect([...body.querySelectorAll('*')].map(({ tagName }) => tagName)).toEqual(['IMG']);
  body.querySelector('img')?.dispatchEvent(new Event('load'));
  expect(shown.print).not.toHaveBeenCalled();

  service().printToBrowser('https://files.example/b.jpg');
  body.querySelector('img:last-child')?.dispatchEvent(new Event('load'));
  expect(shown.print).toHaveBeenCalledOnce();
});

it('opens no window for an address that could run script, and bears a blocked window', () => {
  service().printToBrowser('javascript:alert(1)');
  service().printToBrowser(`data:text/html;base64,${btoa('<script>alert(1)</script>')}`);
  expect(open).not.toHaveBeenCalled();
  open.mockReturnValueOnce(null);
  expect(() => service().printToBrowser('https://files.example/a.jpg')).not.toThrow();
});
