/** Calls back every so many milliseconds, until it is stopped or has done so `repeatCount` times. Its owner stops it. */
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

  /** Keeps count of the calls, for the next start. */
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

  /** A timer that runs restarts its interval. */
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
