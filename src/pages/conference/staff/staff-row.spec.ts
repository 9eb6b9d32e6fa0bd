import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { provideTranslateService } from '@ngx-translate/core';
import { afterEach, expect, it, vi } from 'vitest';
import { Presence } from '../../../services/presence';
import { StaffRow } from './staff-row';

afterEach(() => vi.restoreAllMocks());

it('tapping the check-in button twice quickly does not cancel the check-in', () => {
  TestBed.configureTestingModule({
    providers: [
      provideTranslateService(),
      { provide: Presence, useValue: { onlineUserIds: signal(new Set()) } },
    ],
  });
  // The simulated browser has no animations.
  Element.prototype.animate = vi.fn();
  const clock = vi.spyOn(performance, 'now').mockReturnValue(10_000);
  const fixture = TestBed.createComponent(StaffRow);
  const toggled = vi.fn();
  fixture.componentInstance.presenceToggled.subscribe(toggled);
  const show = (done: boolean) => {
    fixture.componentRef.setInput('isPresent', done);
    fixture.detectChanges();
  };
  const tap = () => (fixture.nativeElement as HTMLElement).querySelector('ion-button')!.click();
  fixture.componentRef.setInput('user', { id: 1, name: 'Ana' });
  fixture.componentRef.setInput('index', 0);
  show(false);
  tap();
  expect(toggled).toHaveBeenCalledTimes(1);
  show(true);
  clock.mockReturnValue(10_900);
  tap();
  expect(toggled).toHaveBeenCalledTimes(1);
  clock.mockReturnValue(11_100);
  tap();
  expect(toggled).toHaveBeenCalledTimes(2);
});
