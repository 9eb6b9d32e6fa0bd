import { Component, computed, inject, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { Messages } from '../../services/overlays/messages';
import type { StepProgress } from './statuses';

/** A progress bar with a label for each step. Completed steps are coloured. */
@Component({
  selector: 'app-step-bar',
  imports: [TranslatePipe],
  template: `
    @for (step of steps(); track step; let i = $index) {
      <span [class.reached]="i < progress().reachedSteps">{{ step | translate }}</span>
    }
  `,
  styles: `
    :host {
      display: flex;
      flex-wrap: wrap;
      gap: 3px;
    }
    span {
      flex: 1 1 0;
      min-width: min-content;
      padding-top: 6px;
      border-top: 6px solid var(--ion-color-light-shade);
      color: var(--muted);
      font-size: max(11px, min(0.6875rem, 2.8vw));
      letter-spacing: -0.02em;
      line-height: 1.25;
      overflow-wrap: normal;
      text-align: center;
    }
    .reached {
      border-color: var(--step);
    }
    @media (forced-colors: active) {
      span:not(.reached) {
        border-top-style: dotted;
      }
    }
  `,
  host: { role: 'img', '[attr.aria-label]': 'progressDescription()', '[style.--step]': 'stepColor()' },
})
export class StepBar {
  readonly steps = input.required<readonly string[]>();
  readonly progress = input.required<StepProgress>();

  private readonly messages = inject(Messages);
  protected readonly stepColor = computed(() => `var(--ion-color-${this.progress().color})`);
  protected readonly progressDescription = computed(() => {
    const { reachedSteps } = this.progress();
    const steps = this.steps();
    return `${this.messages.translate(steps[reachedSteps - 1] ?? '')} ${reachedSteps} / ${steps.length}`.trim();
  });
}
