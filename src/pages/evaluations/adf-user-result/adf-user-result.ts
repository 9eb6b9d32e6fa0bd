import { booleanAttribute, Component, computed, inject, input, signal } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { addIcons } from 'ionicons';
import { analyticsOutline, checkmarkOutline } from 'ionicons/icons';
import { map } from 'rxjs';
import { Navigation } from '../../../navigation/navigation';
import { parseRecordId } from '../../../records/parse-id';
import { Messages } from '../../../services/overlays/messages';
import { Api, path } from '../../../services/server/api';
import { errorMessageOr } from '../../../services/server/server-errors';
import { Detail } from '../../../shared/detail/detail';
import { DetailStatus } from '../../../shared/detail/detail-status';
import { DialogHeader } from '../../../shared/headers/dialog-header';
import { LocalNumberPipe } from '../../../shared/local-number';
import { MessageBarDraft } from '../../../shared/message-bar/message-bar-draft';
import { escapeHtml } from '../../../shared/text/safe-html';
import { SpanHtml } from '../../../shared/text/span-html';
import { ui } from '../../../shared/ui';
import { EvaluationSummary } from '../evaluation-summary';
import type { AdfResultTO } from '../records';

addIcons({ analyticsOutline, checkmarkOutline });

/** The result of an evaluation. The evaluated person can reply once to the evaluator's comment. */
@Component({
  selector: 'page-adf-user-result',
  imports: [ui, DetailStatus, DialogHeader, EvaluationSummary, LocalNumberPipe, SpanHtml, TranslatePipe],
  templateUrl: './adf-user-result.html',
  styleUrl: './adf-user-result.scss',
})
export class AdfUserResult {
  /** The id of the evaluation. */
  readonly id = input<number>();
  /** The id of the evaluated person. */
  readonly userId = input<number>();
  readonly isManagerView = input(false, { transform: booleanAttribute });

  private readonly api = inject(Api);
  private readonly messages = inject(Messages);
  protected readonly navigation = inject(Navigation);

  protected readonly detail = new Detail<AdfResultTO & { id: number }>({
    id: () => this.id(),
    load: (id) => this.loadResult(id),
  });
  protected readonly hasTriedToSendComment = signal(false);
  protected readonly commentDraft = new MessageBarDraft({
    draftKey: () => `evaluation reply ${parseRecordId(this.id())}`,
    getConversation: () => this.detail.record(),
    loadConversation: () => this.loadResult(parseRecordId(this.id()) ?? 0),
    getMessages: (result) => [{ text: result?.aDFControl?.evaluatedComment ?? '', isOwn: true }],
    addMessage: (result, text) =>
      result?.aDFControl
        ? { ...result, aDFControl: { ...result.aDFControl, evaluatedComment: escapeHtml(text) } }
        : result,
    changeConversation: (change) => this.detail.changeRecord((result) => change(result) ?? result),
    send: (evaluatedComment) => {
      const { id = 0 } = this.detail.record()?.aDFControl ?? {};
      return this.api.send('POST', path`/adf/control/answerEvaluatorComment/${id}`, null, {
        evaluatedComment,
      });
    },
    toErrorText: errorMessageOr('Erro ao inserir comentário'),
  });
  /** The result, including the reply that is being sent. */
  protected readonly displayedResult = computed(() =>
    this.commentDraft.addPendingMessages(this.detail.record() ?? null),
  );

  protected async sendComment(): Promise<void> {
    // Ignores a second tap on the send button.
    if (this.displayedResult()?.aDFControl?.evaluatedComment) return;
    const text = this.commentDraft.text();
    this.hasTriedToSendComment.set(true);
    if (!text.trim()) return this.messages.presentToast('Insira um comentário válido', 'danger');
    // If sending fails, the page reloads, because the server may have saved the comment although its response was lost.
    if (!(await this.commentDraft.send(text))) this.detail.reload();
  }

  private loadResult(evaluationId: number) {
    return (
      this.api
        .get<AdfResultTO | null>(
          path`/adf/control/${evaluationId}/result/${parseRecordId(this.userId()) ?? 0}`,
        )
        // If the response has no score, the evaluation has no result yet.
        .pipe(map((result) => (result?.value ? { ...result, id: evaluationId } : null)))
    );
  }
}
