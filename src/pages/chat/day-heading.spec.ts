import { Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { provideTranslateService } from '@ngx-translate/core';
import { afterEach, expect, it, vi } from 'vitest';
import { DayHeadingPipe } from './day-heading';

@Component({ imports: [DayHeadingPipe], template: '{{ time | dayHeading }}' })
class Heading {
  readonly time = new Date('2026-12-24T20:00').getTime();
}

afterEach(() => vi.useRealTimers());

it('the heading "Hoje" changes to "Ontem" at midnight while the page stays open', () => {
  vi.useFakeTimers({ now: new Date('2026-12-24T23:59') });
  TestBed.configureTestingModule({ providers: [provideTranslateService()] });
  const fixture = TestBed.createComponent(Heading);
  fixture.detectChanges();
  const element = fixture.nativeElement as HTMLElement;
  expect(element.textContent).toBe('Hoje');
  vi.advanceTimersByTime(120_000);
  fixture.detectChanges();
  expect(element.textContent).toBe('Ontem');
});
