import { Hook } from '../runtime/hook.ts';
import { Runtime } from '../runtime/runtime.ts';
import { ApplicationLogFileWriter } from './applicationLogFileWriter.ts';
import { ConsoleLogWriter } from './consoleLogWriter.ts';
import { LogLevel, levelNamed } from './logLevel.ts';
import type { LogWriter } from './logWriter.ts';
import { printer } from './print.ts';

/** Returns the writer that stores the log in a document store. */
export const documentStoreLogWriter = new Hook<() => LogWriter>(() => ConsoleLogWriter.getInstance());

/** The core's logger. Its writer filters messages by level, and stores them. */
export class VKCoreLogger {
  logLevel: LogLevel = LogLevel.ERROR;
  logWriter: LogWriter | undefined;

  constructor(private readonly runtime: Runtime) {}

  static getLogger(): VKCoreLogger {
    return Runtime.current.get(VKCoreLogger);
  }

  trace(...values: readonly unknown[]): void {
    this.getLogWriter().trace(...values);
  }

  info(...values: readonly unknown[]): void {
    this.getLogWriter().info(...values);
  }

  warn(...values: readonly unknown[]): void {
    this.getLogWriter().warn(...values);
  }

  error(...values: readonly unknown[]): void {
    this.getLogWriter().error(...values);
  }

  /** Accepts "info", "warn", "error", "trace" and "none", ignoring case. All other names mean "error". */
  setLogLevel(name: string): void {
    this.logLevel = levelNamed(name);
    this.getLogWriter().setLogLevel(this.logLevel);
  }

  isLogLevelInfo(): boolean {
    return this.logLevel === LogLevel.INFO;
  }

  isLogLevelError(): boolean {
    return this.logLevel === LogLevel.ERROR;
  }

  isLogLevelTrace(): boolean {
    return this.logLevel === LogLevel.TRACE;
  }

  getLogWriter(): LogWriter {
    return this.logWriter ?? this.initLogWriter();
  }

  /** Selects today's log file, or the console if the device has no files. */
  initLogWriter(): LogWriter {
    try {
      this.logWriter = this.runtime.get(ApplicationLogFileWriter);
    } catch {
      printer.log('Unable to create log file. Redireting log message(s) to console');
      this.logWriter = this.runtime.get(ConsoleLogWriter);
    }
    return this.logWriter;
  }

  enableConsoleLogging(): void {
    this.#switchTo(this.runtime.get(ConsoleLogWriter));
  }

  enableDocumentStoreLogging(): void {
    this.#switchTo(this.runtime.read(documentStoreLogWriter)());
  }

  getWriteToTarget(): LogWriter['target'] | 'unknown' {
    return this.logWriter?.target ?? 'unknown';
  }

  #switchTo(writer: LogWriter): void {
    writer.setLogLevel(this.logLevel);
    this.logWriter = writer;
  }
}
