import type { Runtime } from '../runtime/runtime.ts';

/**
 * Collects log messages, and writes them in one batch per period. Runs no timer while idle. When the runtime ends, or
 * the app goes to the background, pending messages are written at once: phones may end an app in the background without
 * notice.
 */
export class LogQueue<T> {
  logMessages: T[] = [];
  timer: ReturnType<typeof setTimeout> | undefined;
  /** While false, messages remain pending. */
  flushing = true;
  #lastWrite: Promise<void> = Promise.resolve();

  constructor(
    private readonly period: number,
    /** Must not fail. */
    private readonly write: (messages: readonly T[]) => void | Promise<void>,
    private readonly runtime: Runtime,
  ) {
    const { ended, platform } = runtime;
    const removeListener = platform.appLife.on('activeChange', ({ active }) => {
      if (!active) void this.flush();
    });
    ended.addEventListener('abort', () => {
      removeListener();
      this.#end();
    });
  }

  add(...messages: readonly T[]): void {
    this.logMessages.push(...messages);
    if (this.runtime.ended.aborted) void this.#writeAll();
    else if (!this.timer) this.#startTimer();
  }

  /**
   * Writes pending messages without waiting for the end of the period. Resolves when these and all earlier messages are
   * written.
   */
  flush(): Promise<void> {
    return this.flushing ? this.#writeAll() : this.#lastWrite;
  }

  #startTimer(): void {
    this.timer =
      this.flushing && !this.runtime.ended.aborted ? setTimeout(() => void this.#tick(), this.period) : undefined;
  }

  async #tick(): Promise<void> {
    if (this.logMessages.length === 0) {
      this.timer = undefined;
      return;
    }
    await this.#writeAll();
    this.#startTimer();
  }

  /** Writes one batch after another. */
  #writeAll(): Promise<void> {
    const messages = this.logMessages;
    if (messages.length > 0) {
      this.logMessages = [];
      this.#lastWrite = this.#lastWrite.then(() => this.write(messages));
    }
    return this.#lastWrite;
  }

  #end(): void {
    clearTimeout(this.timer);
    void this.#writeAll();
  }
}
