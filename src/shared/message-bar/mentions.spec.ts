import { provideHttpClient } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { provideTranslateService } from '@ngx-translate/core';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { Mentions } from './mentions';

@Component({ imports: [Mentions], template: '<textarea appMentions></textarea>' })
class Page {}

const people = [
  { name: 'ANA SOUZA', username: 'ana.souza' },
  { name: 'ANA LIMA', username: 'ana.lima' },
];

describe('Mentions', () => {
  let field: HTMLTextAreaElement;
  let server: HttpTestingController;

  beforeEach(() => {
    HTMLElement.prototype.togglePopover = () => true;
    HTMLElement.prototype.scrollIntoView = () => undefined;
    TestBed.configureTestingModule({
      providers: [provideHttpClient(), provideHttpClientTesting(), provideTranslateService()],
    });
    server = TestBed.inject(HttpTestingController);
    field = (TestBed.createComponent(Page).nativeElement as HTMLElement).querySelector('textarea')!;
  });

  const write = (text: string) => {
    field.value = text;
    field.dispatchEvent(new Event('input', { bubbles: true }));
  };
  const type = (text: string) => {
    for (const letter of text) write(field.value + letter);
  };
  const press = (key: string) => {
    const event = new KeyboardEvent('keydown', { key, cancelable: true });
    field.dispatchEvent(event);
    return event.defaultPrevented;
  };
  const answer = (text: string, users: object[]) =>
    server.expectOne(({ params }) => params.get('text') === text).flush(users);

  it('writes the chosen colleague in place of what was typed after the "@"', () => {
    type('Oi @an');
    expect(server.match(({ params }) => params.get('text') === 'a')[0].cancelled).toBe(true);
    answer('an', people);
    press('ArrowDown');
    press('Enter');
    expect(field.value).toBe('Oi @ana.lima ');
    type('e');
    server.expectNone(() => true);
  });

  it('mentions in the middle of a text too, and leaves the caret there', () => {
    field.value = 'Oi @an tudo bem?';
    for (const caret of [4, 6]) {
      field.setSelectionRange(caret, caret);
      field.dispatchEvent(new Event('input'));
    }
    answer('an', people);
    press('Enter');
    expect(field.value).toBe('Oi @ana.souza tudo bem?');
    expect(field.selectionEnd).toBe('Oi @ana.souza '.length);
  });

  it('follows a second "@", and a choice then replaces all since the first', () => {
    type('@a@b');
    answer('b', people);
    press('Enter');
    expect(field.value).toBe('@ana.souza ');
  });

  it.each([
    ['a blank', () => type(' ')],
    ['an emptied field', () => write('')],
    ['a removed "@"', () => write('Oi')],
    ['Escape', () => press('Escape')],
    ['leaving the field', () => field.dispatchEvent(new Event('focusout'))],
    ['an answer without people', () => (type('n'), answer('an', []))],
  ])('%s ends the search until the next "@"', (_, end) => {
    type('Oi @a');
    answer('a', people);
    end();
    type('x');
    server.expectNone(() => true);
    expect(press('Enter')).toBe(false);
  });

  it('keeps the last list when a search fails', () => {
    vi.spyOn(console, 'error').mockReturnValue();
    type('@a');
    answer('a', people);
    type('n');
    server.expectOne(() => true).flush(null, { status: 500, statusText: '' });
    press('Enter');
    expect(field.value).toBe('@ana.souza ');
  });
});
