import type { Runtime } from '../runtime/runtime.ts';

/**
 * Gathers log messages and hands them on in one batch a period. Idle, it holds no timer. What waits is handed on at once
 * when the runtime ends, and when the app goes to the back: phones may end it there without a word.
 */
export class LogQueue<T> {
  logMessages: T[] = [];
  timer: ReturnType<typeof setTimeout> | undefined;
  /** While false, messages wait. */
  flushing = true;
  #written: Promise<void> = Promise.resolve();

  constructor(
    private readonly period: number,
    /** Must not fail. */
    private readonly write: (messages: readonly T[]) => void | Promise<void>,
    private readonly runtime: Runtime,
  ) {
    const { ended, platform } = runtime;
    const stopFollowing = platform.appLife.on('activeChange', ({ active }) => {
      if (!active) void this.flush();
    });
    ended.addEventListener('abort', () => {
      stopFollowing();
      this.#end();
    });
  }

  add(...messages: readonly T[]): void {
    this.logMessages.push(...messages);
    if (this.runtime.ended.aborted) void this.#writeAll();
    else if (!this.timer) this.#arm();
  }

  /** Hands on what waits without waiting for the period's end. Then all earlier messages are written too. */
  flush(): Promise<void> {
    return this.flushing ? this.#writeAll() : this.#written;
  }

  #arm(): void {
    this.timer =
      this.flushing && !this.runtime.ended.aborted ? setTimeout(() => void this.#tick(), this.period) : undefined;
  }

  async #tick(): Promise<void> {
    if (this.logMessages.length === 0) {
      this.timer = undefined;
      return;
    }
    await this.#writeAll();
    this.#arm();
  }

  /** One batch after the other. */
  #writeAll(): Promise<void> {
    const messages = this.logMessages;
    if (messages.length > 0) {
      this.logMessages = [];
      this.#written = this.#written.then(() => this.write(messages));
    }
    return this.#written;
  }

  #end(): void {
    clearTimeout(this.timer);
    void this.#writeAll();
  }
}
