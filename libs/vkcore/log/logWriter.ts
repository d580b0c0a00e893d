import type { LogLevel } from './logLevel.ts';

/** Where log messages go. Each value becomes an entry of its own. */
export interface LogWriter {
  readonly target: 'console' | 'file' | 'documentstore';
  trace(...values: readonly unknown[]): void;
  info(...values: readonly unknown[]): void;
  warn(...values: readonly unknown[]): void;
  error(...values: readonly unknown[]): void;
  setLogLevel(level: LogLevel): void;
}
