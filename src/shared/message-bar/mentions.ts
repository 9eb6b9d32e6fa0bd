import {
  booleanAttribute,
  type ComponentRef,
  Directive,
  inject,
  input,
  inputBinding,
  outputBinding,
  signal,
  ViewContainerRef,
} from '@angular/core';
import type { MentionUserTO } from '../../records/records';
import { Api } from '../../services/api';
import { SearchRequests } from '../lists/search-requests';
import { plain } from '../type-ahead';
import { MentionPage } from './mention';

/**
 * Lets a text field mention colleagues: an "@" typed anywhere opens a list of them.
 * Goes on a `textarea` or an `ion-textarea`; the field hears of a chosen name as if it had been typed.
 */
@Directive({
  selector: '[appMentions]',
  host: {
    '[attr.aria-autocomplete]': "appMentions() ? 'list' : null",
    '(input)': 'presentMentionPopover($event)',
    '(keydown)': 'steer($event)',
    '(focusout)': 'dismiss()',
  },
})
export class Mentions {
  /** False for a field in which nobody is mentioned. */
  readonly appMentions = input(true, { transform: booleanAttribute });

  private readonly api = inject(Api);
  private readonly container = inject(ViewContainerRef);

  private readonly items = signal<readonly MentionUserTO[]>([]);
  private readonly active = signal(0);
  private popover?: ComponentRef<MentionPage>;
  private field?: HTMLTextAreaElement;
  /** The text before the caret as it stood when the "@" was typed. */
  private start = '';
  /** What stands behind the caret. */
  private rest = '';

  private readonly requests = new SearchRequests<MentionUserTO[]>((users) => {
    this.items.set(users);
    this.active.set(0);
    if (!users.length) this.dismiss();
  });

  protected presentMentionPopover(event: Event): void {
    if (!this.appMentions()) return;
    this.field = event.target as HTMLTextAreaElement;
    const { value, selectionEnd } = this.field;
    const text = value.slice(0, selectionEnd);
    this.rest = value.slice(selectionEnd);
    if (!this.popover) {
      if (text.endsWith('@')) this.present(text);
    } else if (!text.startsWith(this.start) || text.endsWith(' ')) {
      this.dismiss();
    } else if (!text.endsWith('@')) {
      const name = text.slice(text.lastIndexOf('@') + 1);
      // Until the answer has come, only those count who still fit.
      const fits = new RegExp(`(^|\\s)${plain(name).replace(/[^a-z0-9]/g, '.')}`);
      this.items.update((users) => users.filter((user) => fits.test(plain(user.name))));
      this.active.set(0);
      this.requests.search(this.api.getList<MentionUserTO>('/directory/mention', { text: name }));
    }
  }

  /** Keys that the list takes; the field gets them only while there is no list. */
  protected steer(event: KeyboardEvent): void {
    const { length } = this.items();
    if (!length || event.isComposing) return;
    switch (event.key) {
      case 'ArrowDown':
        this.active.update((active) => (active + 1) % length);
        break;
      case 'ArrowUp':
        this.active.update((active) => (active + length - 1) % length);
        break;
      case 'Enter':
      case 'Tab':
        this.choose(this.items()[this.active()]);
        break;
      case 'Escape':
        this.dismiss();
        break;
      default:
        return;
    }
    event.preventDefault();
    event.stopImmediatePropagation();
  }

  dismiss(): void {
    this.requests.cancel();
    this.items.set([]);
    this.popover?.destroy();
    this.popover = undefined;
  }

  private present(text: string): void {
    this.start = text;
    this.popover = this.container.createComponent(MentionPage, {
      bindings: [
        inputBinding('items', this.items),
        inputBinding('active', this.active),
        inputBinding('field', () => this.field),
        outputBinding<MentionUserTO>('selectUser', (user) => this.choose(user)),
        outputBinding('closed', () => this.dismiss()),
      ],
    });
  }

  private choose({ username }: MentionUserTO): void {
    const { field, start, rest } = this;
    this.dismiss();
    if (!field) return;
    const mention = `${start}${username} `;
    field.value = mention + rest.replace(/^ /, '');
    field.setSelectionRange(mention.length, mention.length);
    field.dispatchEvent(new Event('input', { bubbles: true }));
    field.focus();
    // The browser follows only what is typed.
    if (!rest) field.scrollTop = field.scrollHeight;
  }
}
