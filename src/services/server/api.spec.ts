import { provideHttpClient } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import type { Observable } from 'rxjs';
import { expect, it } from 'vitest';
import { Api } from './api';

it.each<[string, (api: Api) => Observable<unknown>, string | null]>([
  ['an empty PUT', (api) => api.put('/a'), 'application/json'],
  ['an empty PUT with a text response', (api) => api.send('PUT', '/a'), 'application/json'],
  ['a DELETE', (api) => api.send('DELETE', '/a'), 'application/json'],
  ['an empty request for a document', (api) => api.postAndGetBlob('/a'), 'application/json'],
  ['an empty POST', (api) => api.send('POST', '/a'), null],
  ['an upload', (api) => api.upload('/a', new FormData()), null],
])('Api sends %s with the expected Content-Type', (_call, send, type) => {
  TestBed.configureTestingModule({ providers: [provideHttpClient(), provideHttpClientTesting()] });
  send(TestBed.inject(Api)).subscribe();
  const { request } = TestBed.inject(HttpTestingController).expectOne(() => true);
  expect(request.headers.get('Content-Type')).toBe(type);
});
