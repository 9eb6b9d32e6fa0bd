import { Component, signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { provideTranslateService } from '@ngx-translate/core';
import { expect, it, vi } from 'vitest';
import { Messages } from '../../services/overlays/messages';
import { MessageBar } from './message-bar';

vi.stubGlobal(
  'ResizeObserver',
  class {
    disconnect = vi.fn();
  },
);

@Component({
  imports: [MessageBar],
  template: '<app-message-bar [text]="text()" (textChange)="text.set($event)" [canMention]="false" />',
})
class Page {
  readonly text = signal('');
}

it('a letter typed at the moment when an unsent text is restored does not replace this text', async () => {
  TestBed.configureTestingModule({
    providers: [
      provideTranslateService(),
      { provide: Messages, useValue: { closeOutdatedToast: () => undefined } },
    ],
  });
  const fixture = TestBed.createComponent(Page);
  await fixture.whenStable();
  const field = (fixture.nativeElement as HTMLElement).querySelector('textarea')!;
  fixture.componentInstance.text.set('Oi\n');
  field.dispatchEvent(new Event('beforeinput'));
  field.value += 'x';
  field.dispatchEvent(new Event('input'));
  expect(fixture.componentInstance.text()).toBe('Oi\nx');
});
