import type { LogLevel } from './logLevel.ts';

/** Destination of log messages. Each value becomes a separate entry. */
export interface LogWriter {
  readonly target: 'console' | 'file' | 'documentstore';
  trace(...values: readonly unknown[]): void;
  info(...values: readonly unknown[]): void;
  warn(...values: readonly unknown[]): void;
  error(...values: readonly unknown[]): void;
  setLogLevel(level: LogLevel): void;
}
