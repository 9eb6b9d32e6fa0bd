import { Component, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import type { Field } from './profile-fields';

/** A card with labels and their values. */
@Component({
  selector: 'app-field-list',
  imports: [TranslatePipe],
  template: `
    @if (heading(); as heading) {
      <h2>{{ heading | translate }}</h2>
    }
    <dl>
      @for (field of fields(); track $index) {
        <div>
          <dt>{{ field.hasOwnLabel ? field.label : (field.label | translate) }}</dt>
          <dd>
            {{ field.value }}
            @if (field.note) {
              <span>{{ field.note | translate }}</span>
            }
          </dd>
        </div>
      }
    </dl>
    <ng-content />
  `,
  styleUrl: './field-list.scss',
  host: { class: 'card' },
})
export class FieldList {
  readonly heading = input<string>();
  readonly fields = input.required<Field[]>();
}
