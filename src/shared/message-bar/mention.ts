import { afterRenderEffect, Component, DestroyRef, ElementRef, inject, input, output } from '@angular/core';
import type { MentionUserTO } from '../../records/records';
import { Messages } from '../../services/messages';
import { settings } from '../../settings/settings';
import { Avatar } from '../people/avatar';
import { PersonNamePipe } from '../people/name-pipes';

const GAP = 6;
/** Six rows. */
const ROOM = 302;

/** Where in the window the line is that is being written. */
function lineOf(field: HTMLTextAreaElement): { top: number; bottom: number } {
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
 * The colleagues whom a text may mention, beside the field in which it is being written.
 * It lies above everything else without taking the focus, so that typing goes on.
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
        [attr.aria-selected]="$index === active()"
        (mousedown)="$event.preventDefault()"
        (click)="selectUser.emit(user)"
      >
        <app-avatar [photo]="user.image && pictures + user.image" />
        {{ user.name | personName }}
      </button>
    }
  `,
  host: {
    popover: 'manual',
    role: 'listbox',
    '(window:resize)': 'place()',
    '[attr.aria-label]': 'heading',
    // An empty list closes by itself, and may fill again.
    '(toggle)': "$event.newState === 'closed' && items().length && closed.emit()",
  },
  styleUrl: './mention.scss',
})
export class MentionPage {
  readonly items = input<readonly MentionUserTO[]>([]);
  /** The row that Enter chooses. */
  readonly active = input(0);
  readonly field = input<HTMLTextAreaElement>();
  readonly selectUser = output<MentionUserTO>();
  /** The way back closes the list first. */
  readonly closed = output();

  protected readonly pictures = `${settings.staticMediaUrl}/medium/`;
  protected readonly heading = inject(Messages).translate('Colaboradores');
  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  constructor() {
    afterRenderEffect(() => {
      this.host.togglePopover(this.items().length > 0);
      this.place();
      const option = this.host.children.item(this.active());
      option?.scrollIntoView({ block: 'nearest' });
      this.field()?.setAttribute('aria-activedescendant', option?.id ?? '');
    });
    inject(DestroyRef).onDestroy(() => this.field()?.removeAttribute('aria-activedescendant'));
  }

  /** Above the field, or below it where there is more room. */
  protected place(): void {
    const field = this.field();
    if (!field) return;
    // A phone's keyboard may cover part of the window.
    const { offsetTop = 0, height = innerHeight } = visualViewport ?? {};
    const end = offsetTop + height;
    const { left, width, ...whole } = field.getBoundingClientRect().toJSON() as DOMRect;
    const isFull = Math.max(whole.top - offsetTop, end - whole.bottom) < Math.min(ROOM, height / 3);
    const { top, bottom } = isFull ? lineOf(field) : whole;
    const [above, below] = [top - offsetTop, end - bottom];
    const { style } = this.host;
    style.left = `${left}px`;
    style.maxWidth = `${width}px`;
    style.maxHeight = `${Math.min(ROOM, Math.max(above, below) - 2 * GAP)}px`;
    style.top = above < below ? `${bottom + GAP}px` : 'auto';
    style.bottom = above < below ? 'auto' : `${innerHeight - top + GAP}px`;
  }
}
