import { Component, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import type { ProfileField } from './profile-fields';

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
          <dt>{{ field.isLabelFromServer ? field.label : (field.label | translate) }}</dt>
          <dd>
            {{ field.value }}
            @if (field.missingDataText) {
              <span>{{ field.missingDataText | translate }}</span>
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
  readonly fields = input.required<ProfileField[]>();
}
