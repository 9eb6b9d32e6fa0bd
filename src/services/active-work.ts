import { Service } from '@angular/core';

/**
 * Counts the work that the user waits for, such as uploads. While some is running, the session doesn't end for
 * inactivity, and the browser asks before it closes the page.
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

  /** Call this before the app reloads itself: the browser must not ask for confirmation. */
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
