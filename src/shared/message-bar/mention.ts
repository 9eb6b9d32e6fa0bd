import { afterRenderEffect, Component, DestroyRef, ElementRef, inject, input, output } from '@angular/core';
import type { MentionUserTO } from '../../records/records';
import { Messages } from '../../services/overlays/messages';
import { settings } from '../../settings/settings';
import { Avatar } from '../people/avatar';
import { PersonNamePipe } from '../people/name-pipes';

const COLLEAGUE_LIST_MARGIN_PX = 6;
/** The height of six rows. */
const MAX_COLLEAGUE_LIST_HEIGHT_PX = 302;

/** Returns the position of the caret's line in the window. */
function findPositionOfCaretLine(field: HTMLTextAreaElement): { top: number; bottom: number } {
  const copy = field.cloneNode() as HTMLTextAreaElement;
  copy.value = field.value.slice(0, field.selectionEnd);
  copy.style.cssText = `position: absolute; width: ${field.offsetWidth}px; height: 0; min-height: 0; visibility: hidden`;
  field.after(copy);
  const { lineHeight, paddingBottom } = getComputedStyle(field);
  const bottom =
    field.getBoundingClientRect().top - field.scrollTop + copy.scrollHeight - parseFloat(paddingBottom);
  copy.remove();
  return { top: bottom - parseFloat(lineHeight), bottom };
}

/**
 * The list of colleagues that opens when the user types "@" in a text field. The focus stays in the text field, so that
 * the user can continue typing.
 */
@Component({
  selector: 'page-mention',
  imports: [Avatar, PersonNamePipe],
  template: `
    @for (user of items(); track user.username) {
      <button
        type="button"
        role="option"
        tabindex="-1"
        id="mention-{{ $index }}"
        [attr.aria-selected]="$index === activeIndex()"
        (mousedown)="$event.preventDefault()"
        (click)="selectUser.emit(user)"
      >
        <app-avatar [photo]="user.image && pictureFolder + user.image" />
        {{ user.name | personName }}
      </button>
    }
  `,
  host: {
    popover: 'manual',
    role: 'listbox',
    '(window:resize)': 'placeColleagueListAtField()',
    '[attr.aria-label]': 'heading',
    '(close)': 'closed.emit()',
  },
  styleUrl: './mention.scss',
})
export class MentionPage {
  readonly items = input<readonly MentionUserTO[]>([]);
  /** The index of the highlighted row, which the Enter key selects. */
  readonly activeIndex = input(0);
  readonly field = input<HTMLTextAreaElement>();
  readonly selectUser = output<MentionUserTO>();
  /** Emits when the user closes the list with the back button. */
  readonly closed = output();

  protected readonly pictureFolder = `${settings.staticMediaUrl}/medium/`;
  protected readonly heading = inject(Messages).translate('Colaboradores');
  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  constructor() {
    afterRenderEffect(() => {
      this.host.togglePopover(this.items().length > 0);
      this.placeColleagueListAtField();
      const option = this.host.children.item(this.activeIndex());
      option?.scrollIntoView({ block: 'nearest' });
      this.field()?.setAttribute('aria-activedescendant', option?.id ?? '');
    });
    inject(DestroyRef).onDestroy(() => this.field()?.removeAttribute('aria-activedescendant'));
  }

  /** Positions the list above or below the field, wherever there is more space. */
  protected placeColleagueListAtField(): void {
    const field = this.field();
    if (!field) return;
    // The visual viewport is the part of the window that a phone's keyboard doesn't cover.
    const { offsetTop = 0, height = innerHeight } = visualViewport ?? {};
    const end = offsetTop + height;
    const { left, width, ...fieldBox } = field.getBoundingClientRect().toJSON() as DOMRect;
    const isFieldTooHigh =
      Math.max(fieldBox.top - offsetTop, end - fieldBox.bottom) <
      Math.min(MAX_COLLEAGUE_LIST_HEIGHT_PX, height / 3);
    const { top, bottom } = isFieldTooHigh ? findPositionOfCaretLine(field) : fieldBox;
    const [above, below] = [top - offsetTop, end - bottom];
    const { style } = this.host;
    style.left = `${left}px`;
    style.maxWidth = `${width}px`;
    style.maxHeight = `${Math.min(MAX_COLLEAGUE_LIST_HEIGHT_PX, Math.max(above, below) - 2 * COLLEAGUE_LIST_MARGIN_PX)}px`;
    style.top = above < below ? `${bottom + COLLEAGUE_LIST_MARGIN_PX}px` : 'auto';
    style.bottom = above < below ? 'auto' : `${innerHeight - top + COLLEAGUE_LIST_MARGIN_PX}px`;
  }
}
