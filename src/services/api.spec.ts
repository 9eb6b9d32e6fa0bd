import { provideHttpClient } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import type { Observable } from 'rxjs';
import { expect, it } from 'vitest';
import { Api } from './api';

it.each<[string, (api: Api) => Observable<unknown>, string | null]>([
  ['an empty PUT', (api) => api.put('/a'), 'application/json'],
  ['an empty PUT that answers with text', (api) => api.send('PUT', '/a'), 'application/json'],
  ['a DELETE', (api) => api.send('DELETE', '/a'), 'application/json'],
  ['an empty call for a document', (api) => api.postForBlob('/a'), 'application/json'],
  ['an empty POST', (api) => api.send('POST', '/a'), null],
  ['an upload, whose type the browser writes', (api) => api.upload('/a', new FormData()), null],
])('says of %s what servers want to hear', (_call, send, type) => {
  TestBed.configureTestingModule({ providers: [provideHttpClient(), provideHttpClientTesting()] });
  send(TestBed.inject(Api)).subscribe();
  const { request } = TestBed.inject(HttpTestingController).expectOne(() => true);
  expect(request.headers.get('Content-Type')).toBe(type);
});
