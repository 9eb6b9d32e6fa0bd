import {
  afterNextRender,
  ApplicationRef,
  Component,
  DestroyRef,
  ElementRef,
  inject,
  Injector,
  input,
  model,
  output,
  viewChild,
} from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { addIcons } from 'ionicons';
import { send } from 'ionicons/icons';
import { hasPhysicalKeyboard } from '../../platform/keyboard';
import { Messages } from '../../services/messages';
import { ui } from '../ui';
import { Mentions } from './mentions';

/**
 * The message bar at the bottom of a page: a field for comments or chat messages, and a send button. It must follow the
 * page's `ion-content`. Buttons inside the element are displayed before the field. The page stores the text, usually with
 * `BarDraft`, and clears it when `send` emits.
 */
@Component({
  selector: 'app-message-bar',
  imports: [ui, Mentions, TranslatePipe],
  templateUrl: './message-bar.html',
  styleUrl: './message-bar.scss',
})
export class MessageBar {
  readonly text = model('');
  readonly placeholder = input('');
  /** The text is being sent and can't be edited. */
  readonly busy = input(false);
  /** The error for an empty field. Without this error, the send button is disabled until there is a text. */
  readonly emptyFieldError = input('');
  /** Typing "@" opens a list of colleagues. */
  readonly canMention = input(true);
  readonly send = output<string>();

  private readonly field = viewChild.required<ElementRef<HTMLTextAreaElement>>('field');
  private readonly mentionList = viewChild.required(Mentions);
  private readonly app = inject(ApplicationRef);
  private readonly injector = inject(Injector);
  private readonly messages = inject(Messages);
  private isSubmitting = false;
  /** The height of the page's content above the bar, before its last change. */
  private contentHeight = 0;

  constructor() {
    addIcons({ send });
    const host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    const sizes = new ResizeObserver(([{ target }]) => this.keepLastLinesVisible(host, target));
    inject(DestroyRef).onDestroy(() => {
      sizes.disconnect();
      this.messages.closeOutdatedToast(this.emptyFieldError());
    });
    afterNextRender(() => {
      const content = host.closest('.ion-page')?.querySelector('ion-content');
      void content?.getScrollElement().then((scroller) => sizes.observe(scroller));
    });
  }

  /** When a phone's keyboard covers part of the page, scrolls by the lost height, so that the last lines stay visible. */
  private keepLastLinesVisible(host: HTMLElement, scroller: Element): void {
    const previousHeight = this.contentHeight;
    this.contentHeight = scroller.clientHeight;
    if (this.contentHeight < previousHeight && host.contains(document.activeElement))
      scroller.scrollTop += previousHeight - this.contentHeight;
  }

  /** Focuses the field, except on a phone, where the on-screen keyboard would cover half of the page. */
  focus(): void {
    if (hasPhysicalKeyboard()) this.field().nativeElement.focus();
  }

  /** Updates the field before each keystroke. A restored text that it doesn't display yet would be overwritten. */
  protected updateField(): void {
    if (this.field().nativeElement.value !== this.text()) this.app.tick();
  }

  /** On desktop, Enter sends the text and Shift+Enter begins a new line. On a phone, Enter always begins a new line. */
  protected sendOnEnter(event: Event): void {
    if (!hasPhysicalKeyboard() || (event as KeyboardEvent).isComposing) return;
    event.preventDefault();
    this.submit(event.target as HTMLElement);
  }

  protected submit(field: HTMLElement): void {
    if (this.busy() || this.isSubmitting) return;
    if (!this.text().trim()) {
      if (this.emptyFieldError()) void this.messages.presentToast(this.emptyFieldError(), 'danger');
      return;
    }
    this.messages.closeOutdatedToast(this.emptyFieldError());
    // Until the page has cleared the text or set `busy`, a second tap would send the text again.
    this.isSubmitting = true;
    afterNextRender(() => (this.isSubmitting = false), { injector: this.injector });
    this.mentionList().dismiss();
    // The button is disabled after sending. If it was pressed with the keyboard, the focus would be lost.
    if (document.activeElement?.matches('ion-button')) field.focus();
    // Closes the on-screen keyboard of a phone.
    else if (!hasPhysicalKeyboard()) field.blur();
    // Angular must see the typed text before the page clears it. Otherwise nothing changes for its binding, and the field
    // keeps the text.
    this.app.tick();
    this.send.emit(this.text());
  }
}
