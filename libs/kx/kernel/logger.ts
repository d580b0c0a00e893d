/** The console, or a replacement set by the application. Messages are dropped if their method is missing. */
export type LogWriter = Partial<Record<LogOperation, (...message: unknown[]) => void>>;

type LogOperation = 'error' | 'warn' | 'info' | 'log';

export interface LoggerOptions {
  readonly level: number;
  readonly writer: LogWriter | null | undefined;
  readonly [name: string]: unknown;
}

class FrameworkLogger {
  readonly LEVEL_NONE = 0;
  readonly LEVEL_ERROR = 1;
  readonly LEVEL_WARN = 2;
  readonly LEVEL_INFO = 3;
  readonly LEVEL_LOG = 4;

  #options: LoggerOptions = { level: this.LEVEL_ERROR, writer: undefined };

  /**
   * Logs a text with "%s", "%d" and "%o" and the values for them, or a function that creates the message only if it is
   * written.
   */
  error(...message: readonly unknown[]): void {
    this.#write(this.LEVEL_ERROR, 'error', message);
  }

  warn(...message: readonly unknown[]): void {
    this.#write(this.LEVEL_WARN, 'warn', message);
  }

  info(...message: readonly unknown[]): void {
    this.#write(this.LEVEL_INFO, 'info', message);
  }

  log(...message: readonly unknown[]): void {
    this.#write(this.LEVEL_LOG, 'log', message);
  }

  option(): LoggerOptions;
  option(options: Partial<LoggerOptions>): void;
  option<Name extends 'level' | 'writer'>(name: Name): LoggerOptions[Name];
  option(name: string): unknown;
  option<Name extends 'level' | 'writer'>(name: Name, value: LoggerOptions[Name]): void;
  option(...given: [] | [string | Partial<LoggerOptions>] | [string, unknown]): unknown {
    const [name, value] = given;
    if (name === undefined) return { ...this.#options };
    if (typeof name === 'object') this.#options = { ...this.#options, ...name };
    else if (given.length === 1) return this.#options[name];
    else this.#options = { ...this.#options, [name]: value };
    return undefined;
  }

  #write(level: number, operation: LogOperation, message: readonly unknown[]): void {
    if (this.#options.level < level) return;
    const writer: LogWriter = this.#options.writer ?? globalThis.console;
    const [first] = message;
    writer[operation]?.(...(message.length === 1 && typeof first === 'function' ? [first()] : message));
  }
}

export const Logger = new FrameworkLogger();
