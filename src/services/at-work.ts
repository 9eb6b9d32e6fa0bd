import { Service } from '@angular/core';

/**
 * Counts the work that the user waits for, such as uploads. While some is running, the session doesn't end for
 * inactivity, and the browser asks before it closes the page.
 */
@Service()
export class AtWork {
  private running = 0;
  private isAbandoned = false;

  constructor() {
    addEventListener('beforeunload', (event) => {
      if (this.isRunning && !this.isAbandoned) event.preventDefault();
    });
  }

  get isRunning(): boolean {
    return this.running > 0;
  }

  /** Call this before the app reloads itself: the browser must not ask for confirmation. */
  abandon(): void {
    this.isAbandoned = true;
  }

  /** Counts the work as running until it succeeds or fails. */
  async during<Value>(work: Promise<Value>): Promise<Value> {
    this.running++;
    try {
      return await work;
    } finally {
      this.running--;
    }
  }
}
