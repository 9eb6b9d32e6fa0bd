import { Directive } from '@angular/core';

/** Makes the title in a page's header the main heading for screen readers. */
@Directive({ selector: 'ion-title', host: { role: 'heading', 'aria-level': '1' } })
export class PageTitle {}
