import { booleanAttribute, Component, inject, input, signal } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { addIcons } from 'ionicons';
import { analyticsOutline, checkmarkOutline } from 'ionicons/icons';
import { map } from 'rxjs';
import { Navigation } from '../../../navigation/navigation';
import { wholeId } from '../../../records/whole-id';
import { Api, path } from '../../../services/api';
import { reasonOr } from '../../../services/busy';
import { Messages } from '../../../services/messages';
import { Detail } from '../../../shared/detail/detail';
import { DetailStatus } from '../../../shared/detail/detail-status';
import { DialogHeader } from '../../../shared/headers/dialog-header';
import { LocalNumberPipe } from '../../../shared/local-number';
import { BarDraft } from '../../../shared/message-bar/bar-draft';
import { isOfTyped } from '../../../shared/text/safe-html';
import { SpanHtml } from '../../../shared/text/span-html';
import { ui } from '../../../shared/ui';
import { EvaluationSummary } from '../evaluation-summary';
import type { AdfResultTO } from '../records';

addIcons({ analyticsOutline, checkmarkOutline });

/** What came of an evaluation. Whoever was evaluated answers the evaluator's comment here, once. */
@Component({
  selector: 'page-adf-user-result',
  imports: [ui, DetailStatus, DialogHeader, EvaluationSummary, LocalNumberPipe, SpanHtml, TranslatePipe],
  templateUrl: './adf-user-result.html',
  styleUrl: './adf-user-result.scss',
})
export class AdfUserResult {
  /** The evaluation's. */
  readonly id = input<number>();
  /** Who was evaluated. */
  readonly userId = input<number>();
  readonly isManagerView = input(false, { transform: booleanAttribute });

  private readonly api = inject(Api);
  private readonly messages = inject(Messages);
  protected readonly navigation = inject(Navigation);

  protected readonly draft = new BarDraft(
    () => `evaluation reply ${wholeId(this.id())}`,
    () => [],
  );
  protected readonly isTried = signal(false);
  protected readonly detail = new Detail<AdfResultTO & { id: number }>({
    id: () => this.id(),
    load: (id) => this.load(id),
    loaded: ({ aDFControl }) => {
      const reply = aDFControl?.evaluatedComment;
      if (reply && isOfTyped(reply, this.draft.text())) this.draft.write('');
    },
  });

  protected async send(): Promise<void> {
    const [text, id] = [this.draft.text(), this.detail.record()?.aDFControl?.id ?? 0];
    this.isTried.set(true);
    if (!text) return this.messages.presentToast('Insira um comentário válido', 'danger');
    const sending = {
      list: () =>
        this.load(wholeId(this.id()) ?? 0).pipe(
          map((result) => [{ text: result?.aDFControl?.evaluatedComment ?? '' }]),
        ),
      send: (evaluatedComment: string) =>
        this.api.send('POST', path`/adf/control/answerEvaluatorComment/${id}`, null, { evaluatedComment }),
    };
    const isSent = await this.draft.send(text, sending, reasonOr('Erro ao inserir comentário'));
    // The comment may have got through, or be there from another window.
    if (!isSent) this.detail.reload();
    else
      this.detail.change((result) => ({
        ...result,
        aDFControl: result.aDFControl && { ...result.aDFControl, evaluatedComment: text },
      }));
  }

  private load(id: number) {
    return (
      this.api
        .get<AdfResultTO | null>(path`/adf/control/${id}/result/${wholeId(this.userId()) ?? 0}`)
        // Without a score there is no result yet.
        .pipe(map((result) => (result?.value ? { ...result, id } : null)))
    );
  }
}
