/**
 * Calls back at an interval in milliseconds, until it's stopped or has called back `repeatCount` times. Its owner must
 * stop it.
 */
export class Timer {
  readonly #callback: () => void;
  readonly #repeatCount: number | undefined;
  #interval: number;
  #ticks = 0;
  #timer: ReturnType<typeof setInterval> | undefined;

  constructor(interval: number, callback: () => void, repeatCount?: number) {
    this.#interval = interval;
    this.#callback = callback;
    this.#repeatCount = repeatCount;
  }

  start(): void {
    this.#timer ??= setInterval(() => this.#tick(), this.#interval);
  }

  /** Keeps the number of calls for the next start. */
  stop(): void {
    clearInterval(this.#timer);
    this.#timer = undefined;
  }

  reset(): void {
    this.stop();
    this.#ticks = 0;
  }

  isRunning(): boolean {
    return this.#timer !== undefined;
  }

  getInterval(): number {
    return this.#interval;
  }

  /** Restarts the interval if the timer is running. */
  setInterval(interval: number): void {
    this.#interval = Math.max(0, interval);
    if (!this.isRunning()) return;
    this.stop();
    this.start();
  }

  #tick(): void {
    try {
      this.#callback();
    } finally {
      this.#ticks++;
      if (this.#repeatCount && this.#ticks >= this.#repeatCount) this.stop();
    }
  }
}
