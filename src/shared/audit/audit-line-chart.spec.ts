import { Component, input } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { provideTranslateService, TranslatePipe } from '@ngx-translate/core';
import type { ChartConfiguration } from 'chart.js';
import dayjs from 'dayjs';
import { afterEach, expect, it, vi } from 'vitest';
import { AuditLineChart } from './audit-line-chart';

@Component({ selector: 'app-chart', template: '{{ chart().data.labels }}' })
class ChartStub {
  readonly chart = input.required<ChartConfiguration>();
  readonly label = input.required<string>();
}

afterEach(() => vi.unstubAllEnvs());

it('the chart shows the correct dates even if the device is in another time zone', () => {
  vi.stubEnv('TZ', 'America/Los_Angeles');
  TestBed.configureTestingModule({ providers: [provideTranslateService()] });
  TestBed.overrideComponent(AuditLineChart, { set: { imports: [ChartStub, TranslatePipe] } });
  const fixture = TestBed.createComponent(AuditLineChart);
  // 03:00 in UTC is midnight in the company's time zone.
  fixture.componentRef.setInput('points', [{ date: Date.parse('2026-12-25T03:00:00Z'), count: 3 }]);
  fixture.detectChanges();
  expect((fixture.nativeElement as HTMLElement).textContent).toBe(dayjs('2026-12-25').format('LL'));
});
