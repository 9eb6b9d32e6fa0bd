import {
  afterRenderEffect,
  Component,
  computed,
  effect,
  ElementRef,
  inject,
  input,
  output,
} from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { addIcons } from 'ionicons';
import { thumbsDown, thumbsUp } from 'ionicons/icons';
import type { UserTO } from '../../../records/records';
import { PersonNamePipe } from '../../../shared/people/name-pipes';
import { PersonRow } from '../../../shared/people/person-row';
import { ui } from '../../../shared/ui';
import { getGuestName } from '../records';

addIcons({ thumbsDown, thumbsUp });

/**
 * After a check-in, the button changes to "cancel". Taps within this time are ignored, so that a double tap doesn't
 * cancel the check-in.
 */
const DOUBLE_TAP_PROTECTION_MS = 1_000;

/**
 * Search results or a refresh may change the list just before staff tap a button. So the button of a row that has just
 * appeared, moved or been enabled ignores taps for this time. Otherwise, the tap would check in the wrong guest.
 */
const MOVED_ROW_PROTECTION_MS = 400;

/** A guest in a list for conference staff, with a button that confirms or cancels the guest's presence. */
@Component({
  selector: 'app-staff-row',
  imports: [ui, PersonNamePipe, PersonRow, TranslatePipe],
  template: `
    <app-person-row [user]="user()" [alternativeName]="displayedGuestName()" [button]="false">
      <p>{{ company() ?? user().company }}</p>
      <ng-content />
      <ion-text [color]="isPresent() ? 'secondary' : 'danger'">{{ presenceText() | translate }}</ion-text>
      @if (isPresent() ? canCancel() : canConfirm()) {
        <ion-button
          slot="end"
          [fill]="isPresent() ? 'outline' : 'solid'"
          [color]="isPresent() ? 'danger' : 'secondary'"
          [disabled]="disabled()"
          [attr.aria-label]="
            ((isPresent() ? 'Desfazer' : 'Confirmar') | translate) +
            ': ' +
            (displayedGuestName() | personName)
          "
          (click)="toggleGuestPresence()"
        >
          <ion-icon slot="icon-only" [name]="isPresent() ? 'thumbs-down' : 'thumbs-up'" />
        </ion-button>
      }
    </app-person-row>
  `,
  styles: `
    ion-button {
      width: 72px;
      margin-inline-start: 12px;
      min-height: 52px;
    }
    ion-icon {
      font-size: 1.75rem;
    }
    ion-text {
      font-size: 0.875rem;
      font-weight: 600;
    }
  `,
})
export class StaffRow {
  readonly user = input.required<UserTO>();
  /** The position of the row in its list. */
  readonly index = input.required<number>();
  readonly isPresent = input.required<boolean>();
  /** The name to display instead of the guest's first and last name. */
  readonly name = input<string>();
  /** The company's name if it differs from the name in the guest's record. */
  readonly company = input<string>();
  readonly presenceText = input('');
  /** False if staff can't confirm the guest's presence. */
  readonly canConfirm = input(true);
  /** False if a confirmed presence can't be cancelled. */
  readonly canCancel = input(true);
  readonly disabled = input(false);
  readonly presenceToggled = output();

  protected readonly displayedGuestName = computed(() => this.name() ?? getGuestName(this.user()));
  private changedAt = -DOUBLE_TAP_PROTECTION_MS;

  constructor() {
    let wasPresent: boolean | undefined;
    effect(() => {
      const isPresentNow = this.isPresent();
      if (wasPresent !== undefined && isPresentNow !== wasPresent) this.changedAt = performance.now();
      wasPresent = isPresentNow;
    });
    const host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    afterRenderEffect(() => {
      this.index();
      this.disabled();
      host.querySelector('ion-button')?.animate({ pointerEvents: ['none', 'none'] }, MOVED_ROW_PROTECTION_MS);
    });
  }

  protected toggleGuestPresence(): void {
    if (performance.now() - this.changedAt > DOUBLE_TAP_PROTECTION_MS) this.presenceToggled.emit();
  }
}
