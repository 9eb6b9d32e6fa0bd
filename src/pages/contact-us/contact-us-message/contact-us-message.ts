import { Component, inject } from '@angular/core';
import { rxResource } from '@angular/core/rxjs-interop';
import { Api } from '../../../services/server/api';
import { DetailHeader } from '../../../shared/headers/detail-header';
import { LoadStatus } from '../../../shared/lists/load-status';
import { SpanHtml } from '../../../shared/text/span-html';
import { ui } from '../../../shared/ui';
import type { ContactUsConfigurationTO } from '../records';

/** Explains the company's channel for reports, with frequently asked questions. */
@Component({
  selector: 'page-contact-us-message',
  imports: [ui, DetailHeader, LoadStatus, SpanHtml],
  template: `
    <app-detail-header heading="Sobre" />
    <ion-content>
      <app-load-status [resource]="message" shape="article" />
      @if (message.hasValue() && message.value()?.text; as text) {
        <section class="card"><spanHTML [code]="text" /></section>
      }
    </ion-content>
  `,
  styles: `
    section {
      padding: 20px 16px;
      line-height: 1.5;
    }
  `,
})
export class ContactUsMessagePage {
  private readonly api = inject(Api);

  protected readonly message = rxResource({
    stream: () => this.api.get<ContactUsConfigurationTO | null>('/contactUs/configuration/CONTACTUSMESSAGE'),
  });
}
