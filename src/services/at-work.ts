import { Service } from '@angular/core';

/** Knows whether the app is doing something that its user waits for: whoever waits has not left. */
@Service()
export class AtWork {
  private running = 0;

  get isRunning(): boolean {
    return this.running > 0;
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
