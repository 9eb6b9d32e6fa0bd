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
import { hasKeys } from '../../platform/keys';
import { Messages } from '../../services/messages';
import { ui } from '../ui';
import { Mentions } from './mentions';

/**
 * The bar at the foot of a page in which people write comments and messages; "@" finds colleagues. It stands after the
 * page's `ion-content`. The page keeps the text, mostly by a `BarDraft`, and takes it away when it is sent. Buttons put
 * inside stand before the field.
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
  /** What was sent is on its way, and must not change. */
  readonly busy = input(false);
  /** Said when nothing was typed; without it, the button waits for a text. */
  readonly missing = input('');
  /** "@" finds colleagues. */
  readonly mentions = input(true);
  readonly send = output<string>();

  private readonly field = viewChild.required<ElementRef<HTMLTextAreaElement>>('field');
  private readonly colleagues = viewChild.required(Mentions);
  private readonly app = inject(ApplicationRef);
  private readonly injector = inject(Injector);
  private readonly messages = inject(Messages);
  private isSent = false;
  /** Of what is to be read above the bar. */
  private height = 0;

  constructor() {
    addIcons({ send });
    const host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    const sizes = new ResizeObserver(([{ target }]) => this.keepEnd(host, target));
    inject(DestroyRef).onDestroy(() => {
      sizes.disconnect();
      this.messages.withdraw(this.missing());
    });
    afterNextRender(() => {
      const content = host.closest('.ion-page')?.querySelector('ion-content');
      void content?.getScrollElement().then((scroller) => sizes.observe(scroller));
    });
  }

  /** A phone's keyboard would cover what somebody answers to. */
  private keepEnd(host: HTMLElement, scroller: Element): void {
    const { height } = this;
    this.height = scroller.clientHeight;
    if (this.height < height && host.contains(document.activeElement))
      scroller.scrollTop += height - this.height;
  }

  /** Whoever has keys at hand can write at once. */
  focus(): void {
    if (hasKeys()) this.field().nativeElement.focus();
  }

  /** What has just come back into the bar would give way to the next letter if the field did not show it yet. */
  protected draw(): void {
    if (this.field().nativeElement.value !== this.text()) this.app.tick();
  }

  /** At a desk Enter sends, and Shift+Enter begins a new line; a phone's keyboard has only the latter. */
  protected enter(event: Event): void {
    if (!hasKeys() || (event as KeyboardEvent).isComposing) return;
    event.preventDefault();
    this.submit(event.target as HTMLElement);
  }

  protected submit(field: HTMLElement): void {
    if (this.busy() || this.isSent) return;
    if (!this.text().trim()) {
      if (this.missing()) void this.messages.presentToast(this.missing(), 'danger');
      return;
    }
    this.messages.withdraw(this.missing());
    // Until the page has taken the text away, or says that it is busy, a second tap would send it again.
    this.isSent = true;
    afterNextRender(() => (this.isSent = false), { injector: this.injector });
    this.colleagues().dismiss();
    // Pressed by a key, the button would go out with the focus on it.
    if (document.activeElement?.matches('ion-button')) field.focus();
    // Gives the page back the room that a phone's keyboard takes.
    else if (!hasKeys()) field.blur();
    // The page may take the text away before it was ever told of it: the field would keep it.
    this.app.tick();
    this.send.emit(this.text());
  }
}
