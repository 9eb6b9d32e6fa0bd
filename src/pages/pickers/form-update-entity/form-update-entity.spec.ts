import { provideHttpClient } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { provideTranslateService } from '@ngx-translate/core';
import { expect, it, vi } from 'vitest';
import { Navigation } from '../../../navigation/navigation';
import { FormUpdateEntityPage } from './form-update-entity';

const audience = (id: number) => ({ id, type: 'TEAM', title: `Equipe ${id}`, stringType: 'Equipe' });

function openPicker(...ids: number[]) {
  const close = vi.fn();
  TestBed.configureTestingModule({
    providers: [
      provideHttpClient(),
      provideHttpClientTesting(),
      provideTranslateService(),
      { provide: Navigation, useValue: { close } },
    ],
  });
  const fixture = TestBed.createComponent(FormUpdateEntityPage);
  fixture.componentRef.setInput('wrapperList', ids.map(audience));
  fixture.detectChanges();
  const element = fixture.nativeElement as HTMLElement;
  const findCheckboxes = () => {
    fixture.detectChanges();
    return [...element.querySelectorAll('ion-checkbox')];
  };
  const search = (text: string) => {
    const event = new CustomEvent('ionInput', { detail: { value: text } });
    element.querySelector('ion-searchbar')!.dispatchEvent(event);
  };
  return {
    search,
    respond: (text: string, ...ids: number[]) =>
      TestBed.inject(HttpTestingController)
        .expectOne(({ params }) => params.get('text') === text)
        .flush(ids.map(audience)),
    tick: (row: number, checked: boolean) =>
      findCheckboxes()[row].dispatchEvent(new CustomEvent('ionChange', { detail: { checked } })),
    listIds: () => findCheckboxes().map(({ textContent }) => Number(/\d+/.exec(textContent)?.[0])),
    finishAndGetIds: () => {
      element.querySelector<HTMLElement>('app-dialog-header ion-buttons[slot=end] ion-button')!.click();
      return (close.mock.lastCall?.[0] as { id: number }[]).map(({ id }) => id);
    },
  };
}

it('a search does not list a selected entry twice', () => {
  const page = openPicker(1, 2);
  page.tick(0, false);
  page.search('equipe');
  page.respond('equipe', 1, 2, 3);
  expect(page.listIds()).toEqual([2, 1, 3]);
  page.tick(2, true);
  page.search('equipe 3');
  page.respond('equipe 3', 3);
  expect(page.listIds()).toEqual([2, 3]);
  expect(page.finishAndGetIds()).toEqual([2, 3]);
});

it('the selected entries stay in the list when the search text is blank', () => {
  const page = openPicker(1);
  page.search('  ');
  expect(page.listIds()).toEqual([1]);
  expect(page.finishAndGetIds()).toEqual([1]);
});
