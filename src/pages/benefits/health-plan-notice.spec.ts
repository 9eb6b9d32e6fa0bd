import { TestBed } from '@angular/core/testing';
import { provideTranslateService } from '@ngx-translate/core';
import { of } from 'rxjs';
import { expect, it, vi } from 'vitest';
import { Api } from '../../services/server/api';
import { HealthPlanNotice } from './health-plan-notice';

it.each([
  [2, undefined],
  [2, { planoSaudeUnimed: true }],
  [1, { userId: 1, planoSaudeUnimed: true }],
])(
  'the health plan notice, when displayed twice, sends %i requests if the server returns %j',
  async (times, response) => {
    const get = vi.fn(() => of(response && { ...response }));
    TestBed.configureTestingModule({
      providers: [provideTranslateService(), { provide: Api, useValue: { get } }],
    });
    const fixture = TestBed.createComponent(HealthPlanNotice);
    for (const wanted of [true, false, true]) {
      fixture.componentRef.setInput('isJoiningPlan', wanted);
      await fixture.whenStable();
      await new Promise((resolve) => setTimeout(resolve, 50));
    }
    expect(get).toHaveBeenCalledTimes(times);
  },
);
