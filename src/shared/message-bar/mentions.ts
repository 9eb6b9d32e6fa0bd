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
import { Api } from '../../services/server/api';
import { SearchRequests } from '../lists/search-requests';
import { removeAccentsAndCase } from '../type-ahead';
import { MentionPage } from './mention';

/**
 * Opens a list of colleagues when the user types "@" in a text field, and inserts the username of the chosen colleague.
 */
@Directive({
  selector: '[appMentions]',
  host: {
    '[attr.aria-autocomplete]': "appMentions() ? 'list' : null",
    '(input)': 'presentMentionPopover($event)',
    '(keydown)': 'navigateColleagueList($event)',
    '(focusout)': 'closeListWhenFieldIsLeft($event)',
  },
})
export class Mentions {
  /** If false, typing "@" does not open a list. */
  readonly appMentions = input(true, { transform: booleanAttribute });

  private readonly api = inject(Api);
  private readonly container = inject(ViewContainerRef);

  private readonly matchingColleagues = signal<readonly MentionUserTO[]>([]);
  private readonly highlightedRowIndex = signal(0);
  private popover?: ComponentRef<MentionPage>;
  private field?: HTMLTextAreaElement;
  /** The text up to the "@" that the user has typed to open the list. */
  private textUntilAt = '';
  private textAfterCaret = '';

  private readonly requests = new SearchRequests<MentionUserTO[]>((users) => {
    this.matchingColleagues.set(users);
    this.highlightedRowIndex.set(0);
    if (!users.length) this.dismiss();
  });

  protected presentMentionPopover(event: Event): void {
    if (!this.appMentions()) return;
    this.field = event.target as HTMLTextAreaElement;
    const { value, selectionEnd } = this.field;
    const text = value.slice(0, selectionEnd);
    this.textAfterCaret = value.slice(selectionEnd);
    if (!this.popover) {
      if (text.endsWith('@')) this.openColleagueList(text);
    } else if (!text.startsWith(this.textUntilAt) || text.endsWith(' ')) {
      this.dismiss();
    } else if (!text.endsWith('@')) {
      const name = text.slice(text.lastIndexOf('@') + 1);
      // Until the server responds, the list keeps only the colleagues who match the text.
      const namePattern = new RegExp(`(^|\\s)${removeAccentsAndCase(name).replace(/[^a-z0-9]/g, '.')}`);
      this.matchingColleagues.update((users) =>
        users.filter((user) => namePattern.test(removeAccentsAndCase(user.name))),
      );
      this.highlightedRowIndex.set(0);
      this.requests.sendSearchRequest(this.api.getList<MentionUserTO>('/directory/mention', { text: name }));
    }
  }

  /** While the list is open, the arrow keys, Enter, Tab and Escape control the list instead of the text field. */
  protected navigateColleagueList(event: KeyboardEvent): void {
    const { length } = this.matchingColleagues();
    if (!length || event.isComposing) return;
    switch (event.key) {
      case 'ArrowDown':
        this.highlightedRowIndex.update((active) => (active + 1) % length);
        break;
      case 'ArrowUp':
        this.highlightedRowIndex.update((active) => (active + length - 1) % length);
        break;
      case 'Enter':
      case 'Tab':
        this.insertMention(this.matchingColleagues()[this.highlightedRowIndex()]);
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

  /** If the user only looks at another window, the field stays the active element, and the list stays open. */
  protected closeListWhenFieldIsLeft({ target }: Event): void {
    if (document.activeElement !== target) this.dismiss();
  }

  dismiss(): void {
    this.requests.cancel();
    this.matchingColleagues.set([]);
    this.popover?.destroy();
    this.popover = undefined;
  }

  private openColleagueList(textBeforeCaret: string): void {
    this.textUntilAt = textBeforeCaret;
    this.popover = this.container.createComponent(MentionPage, {
      bindings: [
        inputBinding('items', this.matchingColleagues),
        inputBinding('activeIndex', this.highlightedRowIndex),
        inputBinding('field', () => this.field),
        outputBinding<MentionUserTO>('selectUser', (user) => this.insertMention(user)),
        outputBinding('closed', () => this.dismiss()),
      ],
    });
  }

  private insertMention({ username }: MentionUserTO): void {
    const { field, textUntilAt, textAfterCaret } = this;
    this.dismiss();
    if (!field) return;
    const mention = `${textUntilAt}${username} `;
    field.value = mention + textAfterCaret.replace(/^ /, '');
    field.setSelectionRange(mention.length, mention.length);
    field.dispatchEvent(new Event('input', { bubbles: true }));
    field.focus();
    // The browser scrolls to the caret only after typing, not when the value is set.
    if (!textAfterCaret) field.scrollTop = field.scrollHeight;
  }
}
