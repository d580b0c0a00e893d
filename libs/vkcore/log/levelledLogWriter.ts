import { LogLevel } from './logLevel.ts';
import type { LogWriter } from './logWriter.ts';

/** A log writer that drops messages that are more detailed than its own level. */
export abstract class LevelledLogWriter implements LogWriter {
  abstract readonly target: LogWriter['target'];
  logLevel: LogLevel = LogLevel.ERROR;

  trace(...values: readonly unknown[]): void {
    this.#accept(LogLevel.TRACE, values);
  }

  info(...values: readonly unknown[]): void {
    this.#accept(LogLevel.INFO, values);
  }

  warn(...values: readonly unknown[]): void {
    this.#accept(LogLevel.WARN, values);
  }

  error(...values: readonly unknown[]): void {
    this.#accept(LogLevel.ERROR, values);
  }

  setLogLevel(level: LogLevel): void {
    this.logLevel = level;
  }

  /** Must only store the values for later: logging must not make its callers wait. */
  protected abstract queue(level: LogLevel, values: readonly unknown[]): void;

  #accept(level: LogLevel, values: readonly unknown[]): void {
    if (level <= this.logLevel) this.queue(level, values);
  }
}
