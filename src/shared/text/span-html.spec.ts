import { TestBed } from '@angular/core/testing';
import { expect, it, vi } from 'vitest';
import { Navigation } from '../../navigation/navigation';
import { ExternalBrowser } from '../../platform/browser';
import { SpanHtml } from './span-html';

function renderText(code: string) {
  const opened: unknown[][] = [];
  const note =
    (way: string) =>
    (...what: unknown[]) => {
      opened.push([way, ...what]);
      return Promise.resolve(true);
    };
  TestBed.configureTestingModule({
    providers: [
      {
        provide: Navigation,
        useValue: {
          push: note('push'),
          setRoot: note('root'),
          closeAllDialogs: () => true,
          closeSideMenuAndPopovers: () => undefined,
        },
      },
      { provide: ExternalBrowser, useValue: { open: note('outside') } },
    ],
  });
  const fixture = TestBed.createComponent(SpanHtml);
  fixture.componentRef.setInput('code', code);
  fixture.detectChanges();
  const element = fixture.nativeElement as HTMLElement;
  /** Taps an element. Returns true if the browser does not follow the link itself. */
  const tap = (selector: string) => {
    const event = new MouseEvent('click', { bubbles: true, cancelable: true });
    element.querySelector(selector)!.dispatchEvent(event);
    return event.defaultPrevented;
  };
  return { element, tap, opened };
}

it.each([
  ['<i class="hashtag">#férias</i>', ['push', 'SearchPage', { searchTerm: 'férias' }]],
  ['<i class="hashtag"><b>#férias</b></i>', ['push', 'SearchPage', { searchTerm: 'férias' }]],
  ['<i class="directory-mention 42">Ana</i>', ['push', 'DirectoryDetail', { id: 42 }]],
  ['<i   ng-click="vm.showUser(42)">Ana</i>', ['push', 'DirectoryDetail', { id: 42 }]],
  ["<i ng-click='showUser(42)'>Ana</i>", ['push', 'DirectoryDetail', { id: 42 }]],
  ['<i class="more-description 7">mais</i>', ['push', 'NuvraDetail', { id: 7 }]],
  ['<i class="wikipage" href="#/wiki/3/detalhe">x</i>', undefined],
  ['<a class="wikipage" href="#/wiki/3/detalhe">x</a>', ['push', 'WikiDetailPage', { id: 3 }]],
  ['<a class="wikipage" href="#/noticia/3">x</a>', ['push', 'NewsDetail', { id: 3 }]],
  ['<a class="wikipage" href="#/pesquisa/3/detalhe">x</a>', ['push', 'PollDetail', { id: 3 }]],
  ['<a class="wikipage" href="#/video/3/detalhe">x</a>', ['push', 'VideoDetail', { id: 3 }]],
  ['<a class="wikipage" href="#/photoBook/3/detalhe">x</a>', ['push', 'PhotoBookDetail', { id: 3 }]],
  ['<a class="wikipage" href="#/wikiList">x</a>', ['root', 'WikiListPage', {}]],
  ['<a class="wikipage" href="https://a.example/b">x</a>', ['outside', 'https://a.example/b']],
  ['<a href="#/noticia/3/detalhe">x</a>', ['push', 'NewsDetail', { id: 3 }]],
])('tapping %s opens the linked page', async (code, target) => {
  const { tap, opened } = renderText(code);
  expect(tap('b, a, i:not(:has(b))')).toBe(true);
  await vi.waitFor(() => expect(opened[0]).toEqual(target ?? ['outside', '']));
});

it('the Enter key opens a focused hashtag', () => {
  const { element, opened } = renderText('<i class="hashtag">#férias</i>');
  const word = element.querySelector<HTMLElement>('[role=link]')!;
  expect(word.tabIndex).toBe(0);
  word.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true }));
  expect(opened).toEqual([['push', 'SearchPage', { searchTerm: 'férias' }]]);
});

it('the browser opens links to websites and e-mail addresses in a new window', () => {
  const { element, tap, opened } = renderText(
    '<a href="https://a.example/">x</a> <a href="mailto:rh@a.example">y</a>',
  );
  expect(tap('a')).toBe(false);
  expect(opened).toEqual([]);
  expect(element.querySelector('a')).toMatchObject({ target: '_blank', rel: 'noopener noreferrer' });
});

it.each([
  ['<iframe src="https://player.example.org/1"></iframe>', 'https://player.example.org/1'],
  ['<p><iframe src="//player.example.org/1?a=b&amp;c"></iframe></p>', 'https://player.example.org/1?a=b&c'],
  ['<object><embed src="https://player.example.org/2"></object>', 'https://player.example.org/2'],
  ['<object data="https://player.example.org/3"></object>', 'https://player.example.org/3'],
  ['<iframe src="javascript:alert(1)"></iframe>', undefined],
  ['<iframe srcdoc="<script>alert(1)</script>"></iframe>', undefined],
])('instead of the player %s, the user sees a link to it: %s', (code, address) => {
  const { element, tap, opened } = renderText(`<p>Vejam:</p>${code}`);
  const link = element.querySelector('a');
  expect(link?.textContent).toBe(address);
  expect(element.querySelector('iframe, embed, object')).toBeNull();
  if (!link) return;
  expect(link).toMatchObject({ href: address, target: '_blank', rel: 'noopener noreferrer' });
  expect([tap('a'), opened]).toEqual([false, []]);
});

it('a link in a table of contents scrolls to its chapter', () => {
  const { element, tap, opened } = renderText(
    '<a href="#introdução">1</a><h2><a name="resumo"></a>Resumo</h2><h2 id="introdução">Introdução</h2>',
  );
  const chapter = element.querySelector('#introdução')!;
  const scrollTo = (chapter.scrollIntoView = vi.fn());
  expect(tap('a')).toBe(true);
  expect(scrollTo).toHaveBeenCalled();
  expect(opened).toEqual([]);
});

it('a shortened text ends with a link "Leia Mais"', () => {
  const { element } = renderText(
    'Início <span ng-click="open(); lightbox(7)">mais</span> resto\n<p>Outra linha</p>',
  );
  expect(element.textContent).toBe('Início  ...Leia Mais\nOutra linha');
});

it("an element in the server's text can't cover the rest of the page", () => {
  const { element } = renderText(
    '<a href="https://a.example/" style="position: fixed; inset: 0; color: red">x</a>',
  );
  expect(element.querySelector('a')?.style).toMatchObject({ position: '', color: 'red' });
});

it.each([
  ['Olá, <nome>!\nAté já', 'Olá, &lt;nome&gt;!<br>Até já'],
  ['1 < 2', '1 &lt; 2'],
  ['<p>Olá,\n&lt;nome&gt;</p>', '<p>Olá,\n&lt;nome&gt;</p>'],
  ['Olá,\n&lt;nome&gt;', 'Olá,\n&lt;nome&gt;'],
])('%s is displayed with all its characters', (code, shown) => {
  expect(renderText(code).element.querySelector('.activity-description')!.innerHTML).toBe(shown);
});
