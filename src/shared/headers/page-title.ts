import { Directive } from '@angular/core';

/** Makes the title of a page its main heading, where screen readers begin. */
@Directive({ selector: 'ion-title', host: { role: 'heading', 'aria-level': '1' } })
export class PageTitle {}
