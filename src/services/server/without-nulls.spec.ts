import { provideHttpClient, withInterceptors } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { firstValueFrom } from 'rxjs';
import { expect, it } from 'vitest';
import { settings } from '../../settings/settings';
import { Api } from './api';
import { removeNullsFromResponse } from './without-nulls';

it.each([
  ['null in place of a list becomes an empty list', null, []],
  ['an empty text in place of a list becomes an empty list', '', []],
  ['null between two records is removed', [null, { id: 1 }, null], [{ id: 1 }]],
  ['a field that is null becomes undefined', [{ id: 1, user: null, tags: [null] }], [{ id: 1, tags: [] }]],
  ['null between the numbers of a chart stays', [{ values: [3, null, 5] }], [{ values: [3, null, 5] }]],
])('in a response of the server, %s', async (_, body, records) => {
  TestBed.configureTestingModule({
    providers: [provideHttpClient(withInterceptors([removeNullsFromResponse])), provideHttpClientTesting()],
  });
  const response = firstValueFrom(TestBed.inject(Api).getList('/people'));
  TestBed.inject(HttpTestingController).expectOne(`${settings.apiBaseUrl}/people`).flush(body);
  expect(await response).toEqual(records);
});
