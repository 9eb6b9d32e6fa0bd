import { Component, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';

interface TranslatableText {
  translated?: boolean;
  originalLanguage?: string;
}

/** Displays the original language of a text that the server has translated. */
@Component({
  selector: 'app-translation-note',
  imports: [TranslatePipe],
  template: `
    @if (text().translated && text().originalLanguage; as language) {
      <small>{{ language | translate }}</small>
    }
  `,
  styles: 'small { color: var(--muted) }',
})
export class TranslationNote {
  readonly text = input.required<TranslatableText>();
}
