import { booleanAttribute, Component, computed, inject, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { Navigation } from '../../navigation/navigation';
import { AppEvents } from '../../services/app-events';
import { Decisions } from '../../services/decisions';
import { Busy } from '../../services/overlays/busy';
import { Messages } from '../../services/overlays/messages';
import { ReadMarks } from '../../services/read-marks';
import { errorMessageOr, isNotFoundError } from '../../services/server/server-errors';
import type { Detail } from '../detail/detail';
import { DetailStatus } from '../detail/detail-status';
import { FactRow } from '../fact-row';
import { DialogHeader } from '../headers/dialog-header';
import { repeatWhilePageIsVisible } from '../refresh-triggers';
import { ui } from '../ui';
import type { RequestKind } from './request-kind';
import { RequesterRow } from './requester-row';

/** A button at the bottom of a request's dialog, such as "Aprovar". */
export interface RequestButton {
  text: string;
  color: 'primary' | 'secondary' | 'danger';
  run: () => unknown;
}

/**
 * A dialog with the details of a request, for example for vacation. Managers can approve or refuse the request, and the
 * person who has sent it can withdraw it.
 */
@Component({
  selector: 'app-request-detail',
  imports: [ui, DetailStatus, DialogHeader, FactRow, RequesterRow, TranslatePipe],
  template: `
    <app-dialog-header heading="Detalhes" cancelText="Fechar" (cancelled)="closeDialogAndRefreshList()">
      @if (canWithdrawRequest()) {
        <ion-button color="danger" (click)="runIfRequestUnchanged(withdraw)">{{
          'Excluir' | translate
        }}</ion-button>
      }
      <ng-content select="ion-button" />
    </app-dialog-header>
    <ion-content>
      @if (displayedRequest(); as view) {
        @if (forManager() && view.user) {
          <ion-list-header>{{ 'Solicitante' | translate }}</ion-list-header>
          <ion-list class="card">
            <app-requester-row [user]="view.user" [button]="false" withJob />
          </ion-list>
        }
        @for (section of view.sections; track $index) {
          @if (section.heading; as heading) {
            <ion-list-header>{{ heading | translate }}</ion-list-header>
          }
          <section class="card">
            @for (fact of section.facts; track $index) {
              @if (fact[1]; as value) {
                <app-fact-row [label]="fact[0]">
                  @if (isText(value)) {
                    {{ value }}
                  } @else {
                    <ion-badge [color]="value.color">{{ value.text | translate }}</ion-badge>
                  }
                </app-fact-row>
              }
            }
          </section>
        }
        <ng-content />
      }
      <app-detail-status [detail]="detail()" notFoundHeading="Esta solicitação não existe mais" />
    </ion-content>
    @if (footerButtons().length) {
      <ion-footer>
        <ion-toolbar>
          <div>
            @for (step of footerButtons(); track step.text) {
              <ion-button [color]="step.color" (click)="runIfRequestUnchanged(step.run)">{{
                step.text | translate
              }}</ion-button>
            }
          </div>
        </ion-toolbar>
      </ion-footer>
    }
  `,
  styles: `
    :host {
      display: contents;
    }
    div {
      display: flex;
      gap: var(--gap);
    }
    div ion-button {
      flex: 1;
    }
  `,
})
export class RequestDetail<Request extends { id: number }> {
  readonly kind = input.required<RequestKind<Request>>();
  readonly detail = input.required<Detail<Request>>();
  /** True if a manager has opened the dialog, to approve or refuse the request. */
  readonly forManager = input(false, { transform: booleanAttribute });
  /** More buttons at the bottom of the dialog. */
  readonly additionalButtons = input<readonly RequestButton[]>([]);

  private readonly busy = inject(Busy);
  private readonly decisions = inject(Decisions);
  private readonly events = inject(AppEvents);
  private readonly readMarks = inject(ReadMarks);
  private readonly messages = inject(Messages);
  private readonly navigation = inject(Navigation);

  protected readonly displayedRequest = computed(() => {
    const request = this.detail().content();
    return request && this.kind().toView(request);
  });
  /** False until the server has returned the request, because the data from the list may be outdated. */
  private readonly isRequestUndecided = computed(
    () => !!this.detail().record() && !!this.displayedRequest()?.isUndecided,
  );
  protected readonly canWithdrawRequest = computed(
    () => !this.forManager() && !!this.kind().withdraw && this.isRequestUndecided(),
  );
  protected readonly footerButtons = computed((): readonly RequestButton[] => [
    ...(this.forManager() && this.isRequestUndecided() ? this.decisionButtons : []),
    ...this.additionalButtons(),
  ]);

  private readonly decisionButtons: readonly RequestButton[] = [
    {
      text: 'Recusar',
      color: 'danger',
      run: () =>
        this.runRequestAction((request, { refuse }) =>
          this.decisions.askForReasonAndRefuse(
            request.id,
            (reason) =>
              refuse
                .send(request, reason)
                .pipe(this.detail().recoverIfRecordShowsChange((now) => refuse.isDone(now, reason))),
            refuse,
          ),
        ),
    },
    {
      text: 'Aprovar',
      color: 'secondary',
      run: () =>
        this.runRequestAction((request, { approve }) =>
          this.decisions.confirmAndApprove(
            approve.send(request).pipe(this.detail().recoverIfRecordShowsChange(approve.isDone)),
            approve,
          ),
        ),
    },
  ];

  constructor() {
    repeatWhilePageIsVisible(() => this.detail().refresh());
  }

  protected readonly isText = (value: unknown) => typeof value === 'string';

  /** Closes the dialog and refreshes the list below it, because the request may have changed. */
  protected closeDialogAndRefreshList(): void {
    this.events.publish('dataChanged');
    void this.navigation.close(true);
  }

  protected readonly withdraw = () =>
    this.runRequestAction(
      async (request, { withdraw }) =>
        withdraw && this.decisions.confirmAndWithdraw(withdraw.send(request), withdraw),
    );

  /**
   * Loads the request again before an action. If the request has changed meanwhile, the action is cancelled and the
   * user sees the changes.
   */
  protected async runIfRequestUnchanged(step: () => unknown): Promise<void> {
    // Compares only the displayed texts, because the addresses of photos change with each request to the server.
    const shown = () => JSON.stringify(this.displayedRequest()?.sections);
    const before = shown();
    const { ok } = await this.busy.run(this.detail().loadLatestVersionOfRecord(), (error) =>
      isNotFoundError(error) ? '' : errorMessageOr('Não foi possível carregar')(error),
    );
    if (!ok) return;
    if (shown() === before) return void (await step());
    this.events.publish('dataChanged');
    void this.messages.presentToast('A solicitação mudou. Veja como ela está agora.', 'info');
  }

  private async runRequestAction(
    step: (request: Request, kind: RequestKind<Request>) => Promise<boolean | undefined>,
  ): Promise<void> {
    const request = this.detail().record();
    const isDone = request && (await step(request, this.kind()));
    // Another manager may have decided the request first.
    if (isDone === false) this.detail().reload();
    if (!request || !isDone) return;
    const { notifications } = this.kind();
    if (this.forManager() && notifications)
      this.readMarks.markContentAsRead(notifications.entityType, notifications.podType, request.id);
    await this.navigation.close(true);
  }
}
