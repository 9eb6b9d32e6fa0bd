import { inject, Pipe, type PipeTransform } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';

/** The server's "Maio/2026" with the month's name in the app's language. Other texts stay as they are. */
@Pipe({ name: 'localMonth', pure: false })
export class LocalMonthPipe implements PipeTransform {
  private readonly texts = inject(TranslateService);

  transform(caption = ''): string {
    return caption.replace(/^\p{L}+(?=\/\d{4}$)/u, (month) => this.texts.instant(month) as string);
  }
}
