import { Service } from '@angular/core';

/**
 * Counts running work, such as uploads. As long as something is running, inactive users are not signed out, and the
 * browser asks for confirmation before it closes the page.
 */
@Service()
export class ActiveWork {
  private runningCount = 0;
  private canCloseWithoutAsking = false;

  constructor() {
    addEventListener('beforeunload', (event) => {
      if (this.isRunning && !this.canCloseWithoutAsking) event.preventDefault();
    });
  }

  get isRunning(): boolean {
    return this.runningCount > 0;
  }

  /** Call this before the app reloads itself, so that the browser does not ask for confirmation. */
  allowClosing(): void {
    this.canCloseWithoutAsking = true;
  }

  /** Counts the work as running until it succeeds or fails. */
  async trackUntilDone<Value>(work: Promise<Value>): Promise<Value> {
    this.runningCount++;
    try {
      return await work;
    } finally {
      this.runningCount--;
    }
  }
}
