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
import { Messages } from '../../services/overlays/messages';
import { ui } from '../ui';
import { Mentions } from './mentions';

/**
 * The bar at the bottom of a page with a text field for messages or comments, and a send button. Place it after the
 * page's `ion-content`. The page must clear `text` when `send` emits.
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
  /** The error message if the user sends an empty text. By default, the send button is disabled instead. */
  readonly emptyFieldError = input('');
  /** Typing "@" opens a list of colleagues. */
  readonly canMention = input(true);
  readonly send = output<string>();

  private readonly field = viewChild.required<ElementRef<HTMLTextAreaElement>>('field');
  private readonly mentionList = viewChild.required(Mentions);
  private readonly app = inject(ApplicationRef);
  private readonly injector = inject(Injector);
  private readonly messages = inject(Messages);
  private isTextBeingSubmitted = false;
  /** The last known height of the page's content above the message bar. */
  private pageContentHeightPx = 0;
  /** How far the page was scrolled because the on-screen keyboard has opened. */
  private scrolledForKeyboardPx = 0;
  /** The last known scroll position of the page while the on-screen keyboard is open. */
  private scrollTopWithKeyboardPx = 0;

  constructor() {
    addIcons({ send });
    const host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    const sizes = new ResizeObserver(([{ target }]) => this.keepEndOfPageVisible(host, target));
    inject(DestroyRef).onDestroy(() => {
      sizes.disconnect();
      this.messages.closeOutdatedToast(this.emptyFieldError());
    });
    afterNextRender(() => {
      const content = host.closest('.ion-page')?.querySelector('ion-content');
      void content?.getScrollElement().then((scroller) => {
        sizes.observe(scroller);
        scroller.addEventListener('scroll', () => this.rememberScrollPosition(scroller), { passive: true });
      });
    });
  }

  /**
   * Keeps the last visible lines of the page visible when a phone's on-screen keyboard opens, and scrolls back when it
   * closes.
   */
  private keepEndOfPageVisible(host: HTMLElement, scroller: Element): void {
    // Another page covers this one.
    if (!scroller.clientHeight) return;
    const coveredPx = this.pageContentHeightPx - scroller.clientHeight;
    this.pageContentHeightPx = scroller.clientHeight;
    if (coveredPx > 0 && host.contains(document.activeElement)) {
      scroller.scrollTop += coveredPx;
      this.scrolledForKeyboardPx += coveredPx;
    } else if (coveredPx < 0 && this.scrolledForKeyboardPx) {
      const scrollBackPx = Math.min(-coveredPx, this.scrolledForKeyboardPx);
      scroller.scrollTop = this.scrollTopWithKeyboardPx - scrollBackPx;
      this.scrolledForKeyboardPx -= scrollBackPx;
    }
    this.rememberScrollPosition(scroller);
  }

  /**
   * Near the end of the page, the browser itself scrolls up when the keyboard closes. So the position must be known from
   * before that.
   */
  private rememberScrollPosition(scroller: Element): void {
    if (this.scrolledForKeyboardPx && scroller.clientHeight === this.pageContentHeightPx)
      this.scrollTopWithKeyboardPx = scroller.scrollTop;
  }

  /** Focuses the field, except on a phone, where the on-screen keyboard would cover half of the page. */
  focusMessageField(): void {
    if (hasPhysicalKeyboard()) this.field().nativeElement.focus();
  }

  /**
   * Runs before each letter that the user types. If the app has just restored an unsent text, the field must display it
   * first. Otherwise, the field's old content would replace the restored text. `text` can't tell whether there is such a
   * text, because the page passes it on only when Angular updates the view.
   */
  protected displayRestoredText(): void {
    this.app.tick();
  }

  /** On desktop, Enter sends the text and Shift+Enter begins a new line. On a phone, Enter always begins a new line. */
  protected sendOnEnter(event: Event): void {
    if (!hasPhysicalKeyboard() || (event as KeyboardEvent).isComposing) return;
    event.preventDefault();
    this.submitText(event.target as HTMLElement);
  }

  protected submitText(field: HTMLElement): void {
    if (this.isTextBeingSubmitted) return;
    if (!this.text().trim()) {
      if (this.emptyFieldError()) void this.messages.presentToast(this.emptyFieldError(), 'danger');
      return;
    }
    this.messages.closeOutdatedToast(this.emptyFieldError());
    // Until the page has cleared the text, a second tap would send the text again.
    this.isTextBeingSubmitted = true;
    afterNextRender(() => (this.isTextBeingSubmitted = false), { injector: this.injector });
    this.mentionList().dismiss();
    // The send button is disabled after sending and would lose the focus, so the text field gets the focus.
    if (document.activeElement?.matches('ion-button')) field.focus();
    // Closes the on-screen keyboard of a phone.
    else if (!hasPhysicalKeyboard()) field.blur();
    // Updates the view before the page clears the text. Otherwise, Angular would notice no change and leave the text in
    // the field.
    this.app.tick();
    // The page scrolls to the new message. Scrolling back would stop that.
    this.scrolledForKeyboardPx = 0;
    this.send.emit(this.text());
  }
}
