import { Component, signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { provideTranslateService } from '@ngx-translate/core';
import { expect, it } from 'vitest';
import { ui } from '../ui';

@Component({ imports: [ui], template: '<ion-searchbar [(search)]="search" />' })
class Screen {
  readonly search = signal('');
}

it('the search field keeps the letters that the user types after a pause', () => {
  TestBed.configureTestingModule({ providers: [provideTranslateService()] });
  const fixture = TestBed.createComponent(Screen);
  fixture.detectChanges();
  const { search } = fixture.componentInstance;
  const bar = (fixture.nativeElement as HTMLElement).querySelector('ion-searchbar')!;
  bar.value = 'gestão ';
  bar.dispatchEvent(new CustomEvent('ionInput', { detail: { value: 'gestão ' } }));
  bar.value = 'gestão d';
  fixture.detectChanges();
  expect([search(), bar.value]).toEqual(['gestão ', 'gestão d']);
  search.set('');
  fixture.detectChanges();
  expect(bar.value).toBe('');
});
