import { Component, inject, input, model } from '@angular/core';
import {
  type FieldTree,
  FormField,
  type FormValueControl,
  type SchemaPath,
  validate,
} from '@angular/forms/signals';
import { TranslatePipe } from '@ngx-translate/core';
import { addIcons } from 'ionicons';
import { lockClosed, lockOpen, notifications, notificationsOff } from 'ionicons/icons';
import { Navigation } from '../../navigation/navigation';
import type { TargetAudienceTO } from '../../records/records';
import { RemoveButton } from '../remove-button';
import { ui } from '../ui';
import { FormFieldControl } from './field-control';
import { ToggleField } from './toggle-field';

addIcons({ lockClosed, lockOpen, notifications, notificationsOff });

/** The groups of employees who can see a publication. `null` means all employees. */
export type Audience = readonly TargetAudienceTO[] | null;

/** Requires at least one group, unless all employees can see the publication. */
export function requireAtLeastOneGroup(audience: SchemaPath<Audience>): void {
  validate(audience, ({ value }) =>
    value()?.length === 0 ? { kind: 'audience', message: 'Escolha ao menos um público alvo' } : undefined,
  );
}

/**
 * A form field for the employees who can see a publication, with a switch for a push notification. The form must also
 * call `requireAtLeastOneGroup`.
 */
@Component({
  selector: 'app-audience-field',
  imports: [ui, FormField, RemoveButton, ToggleField, TranslatePipe],
  template: `
    <ion-list-header>{{ 'Visualização' | translate }}</ion-list-header>
    <section class="card">
      <ng-content />
      <app-toggle-field
        label="Enviar Notificação"
        icon="notifications"
        offIcon="notifications-off"
        [formField]="sendPush()"
      />
      <app-toggle-field
        label="Publicar Para Todos"
        icon="lock-open"
        offIcon="lock-closed"
        [checked]="!value()"
        (checkedChange)="value.set($event ? null : [])"
      />
    </section>
    @if (value(); as audience) {
      <ion-list-header>{{ 'Publicação Direcionada' | translate }}</ion-list-header>
      <ion-list class="card">
        <ion-item>
          <ion-label>{{ 'Publicar para' | translate }}</ion-label>
          <ion-button slot="end" size="default" fill="outline" (click)="openWrapperList()">
            {{ 'Adicionar' | translate }}
            <span class="visually-hidden">{{ 'Público' | translate }}</span>
          </ion-button>
        </ion-item>
        @for (entry of audience; track entry.type + entry.id) {
          <ion-item>
            <ion-label class="ion-text-wrap">
              <h3>{{ entry.title }}</h3>
              <p>{{ entry.stringType }}</p>
              @if (entry.companyDepartment; as unit) {
                <p>{{ unit }}</p>
              }
            </ion-label>
            <app-remove-button slot="end" [itemName]="entry.title" (click)="removeEntity(entry)" />
          </ion-item>
        } @empty {
          <ion-item lines="none">
            <ion-label>{{ 'Adicione público alvo' | translate }}</ion-label>
          </ion-item>
        }
        @if (displayedErrorText(); as text) {
          <p class="problem" role="alert">{{ text }}</p>
        }
      </ion-list>
    }
  `,
  styles: `
    .problem {
      margin: 0;
      padding: 4px 16px 12px;
      color: var(--ion-color-danger);
      font-size: 0.9rem;
    }
  `,
})
export class AudienceField extends FormFieldControl implements FormValueControl<Audience> {
  readonly value = model<Audience>(null);
  readonly sendPush = input.required<FieldTree<boolean>>();

  private readonly navigation = inject(Navigation);

  protected async openWrapperList(): Promise<void> {
    const chosen: TargetAudienceTO[] | undefined = await this.navigation.openModal('FormUpdateEntityPage', {
      wrapperList: this.value() ?? [],
    });
    if (chosen) this.value.set(chosen);
  }

  /** Groups of different types can have the same id, so the entries themselves are compared. */
  protected removeEntity(removed: TargetAudienceTO): void {
    this.value.update((audience) => audience?.filter((entry) => entry !== removed) ?? null);
  }
}
