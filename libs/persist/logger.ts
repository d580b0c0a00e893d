/**
 * Receives the library's log messages. To read them, a page assigns its own functions: `Object.assign(logger,
 * console)`.
 */
export interface PersistLogger {
  log(...message: readonly unknown[]): void;
  warn(...message: readonly unknown[]): void;
  error(...message: readonly unknown[]): void;
}

const silent = () => {};

export const logger: PersistLogger = {
  log: silent,
  warn: silent,
  error: silent,
};
