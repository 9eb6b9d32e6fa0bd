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

  it('choosing a colleague replaces the text after the "@" with their username', () => {
    type('Oi @an');
    expect(server.match(({ params }) => params.get('text') === 'a')[0].cancelled).toBe(true);
    answer('an', people);
    press('ArrowDown');
    press('Enter');
    expect(field.value).toBe('Oi @ana.lima ');
    type('e');
    server.expectNone(() => true);
  });

  it('a colleague can be mentioned in the middle of a text', () => {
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

  it('typing "@a@b" searches for colleagues with "b" instead of "a@b"', () => {
    type('@a@b');
    answer('b', people);
    press('Enter');
    expect(field.value).toBe('@ana.souza ');
  });

  it.each([
    ['typing a space', () => type(' ')],
    ['emptying the field', () => write('')],
    ['removing the "@"', () => write('Oi')],
    ['pressing Escape', () => press('Escape')],
    ['leaving the field', () => field.dispatchEvent(new Event('focusout'))],
    ['a search without results', () => (type('n'), answer('an', []))],
  ])('%s closes the list of colleagues', (_, end) => {
    type('Oi @a');
    answer('a', people);
    end();
    type('x');
    server.expectNone(() => true);
    expect(press('Enter')).toBe(false);
  });

  it('the list of colleagues keeps its rows when the next search fails', () => {
    vi.spyOn(console, 'error').mockReturnValue();
    type('@a');
    answer('a', people);
    type('n');
    server.expectOne(() => true).flush(null, { status: 500, statusText: '' });
    press('Enter');
    expect(field.value).toBe('@ana.souza ');
  });
});
