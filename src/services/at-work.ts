import { Service } from '@angular/core';

/** Knows whether the app is doing something that its user waits for: whoever waits has not left. */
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

  /** The page is going to be loaded anew: nobody waits any longer, and the browser must not ask. */
  abandon(): void {
    this.isAbandoned = true;
  }

  /** Counts the work until it ends, in whatever way. */
  async during<Value>(work: Promise<Value>): Promise<Value> {
    this.running++;
    try {
      return await work;
    } finally {
      this.running--;
    }
  }
}
