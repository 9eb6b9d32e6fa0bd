import { Service, signal } from '@angular/core';

/**
 * Counts running work, such as uploads. As long as something is running, inactive users are not signed out, and the
 * browser asks for confirmation before it closes the page.
 */
@Service()
export class ActiveWork {
  /** True while the inactivity warning is displayed. Messages that arrive in this time stay unread. */
  readonly isUserInactive = signal(false);
  private runningOperationCount = 0;
  private canClosePageWithoutConfirmation = false;

  constructor() {
    addEventListener('beforeunload', (event) => {
      if (this.isRunning && !this.canClosePageWithoutConfirmation) event.preventDefault();
    });
  }

  get isRunning(): boolean {
    return this.runningOperationCount > 0;
  }

  /** Call this before the app reloads itself, so that the browser does not ask for confirmation. */
  allowClosingPageWithoutConfirmation(): void {
    this.canClosePageWithoutConfirmation = true;
  }

  async countAsRunningUntilDone<Value>(work: Promise<Value>): Promise<Value> {
    this.runningOperationCount++;
    try {
      return await work;
    } finally {
      this.runningOperationCount--;
    }
  }
}
