import { Component, inject, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { PdfPresenter } from '../../services/pdf-presenter';
import { Api } from '../../services/server/api';
import type { Detail } from '../../shared/detail/detail';
import { DetailStatus } from '../../shared/detail/detail-status';
import { DetailHeader } from '../../shared/headers/detail-header';
import { ui } from '../../shared/ui';

/**
 * A page with a payslip or an income statement, which the user can export as a PDF. The figures are passed as child
 * elements.
 */
@Component({
  selector: 'app-pay-document',
  imports: [ui, DetailHeader, DetailStatus, TranslatePipe],
  template: `
    <app-detail-header [heading]="heading()">
      <ion-button color="primary" [disabled]="!detail().record()" (click)="export()">
        {{ 'Exportar' | translate }}
      </ion-button>
    </app-detail-header>
    <ion-content>
      @if (detail().record()) {
        <ng-content />
      }
      <app-detail-status [detail]="detail()" notFoundHeading="Este documento não existe mais" />
    </ion-content>
  `,
  styles: ':host { display: contents }',
})
export class PayDocument<Content extends { id: number }> {
  readonly heading = input.required<string>();
  readonly detail = input.required<Detail<Content>>();
  /** The API path that creates the PDF. */
  readonly pdfPath = input.required<string>();
  readonly pdfName = input.required<string>();

  private readonly api = inject(Api);
  private readonly pdfPresenter = inject(PdfPresenter);

  protected async export(): Promise<void> {
    await this.pdfPresenter.loadAndShowPdf(
      this.api.postAndGetBlob(this.pdfPath(), this.detail().record()),
      this.pdfName(),
    );
  }
}
