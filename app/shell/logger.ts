import { Logger } from 'kxs/kxlogger';
import { log, Runtime, util } from 'vkcore';
import { readDeveloperSettings } from './developerSettings.ts';

/**
 * Writes the framework's messages to the app's own log, until the app ends. In a browser, the log is stored, so that
 * users can export it. During development, it goes to the console instead.
 */
export function joinLogs(): void {
  if (!util.Utility.isOnDevice() && !import.meta.env.DEV) log.VKCoreLogger.getLogger().enableDocumentStoreLogging();
  Runtime.current.ended.addEventListener('abort', () => Logger.option({ level: Logger.LEVEL_ERROR, writer: null }));
  Logger.option('writer', log.VKCoreLogger.getLogger().getLogWriter());
}

/** Maximum number of errors to log. An error in every frame, or in the log itself, would otherwise never end. */
const maxUncaughtErrors = 50;

/** Logs uncaught errors, which explain why a button does nothing, for example. */
export function logUncaughtErrors({ ended }: Runtime, page: EventTarget = window): void {
  const logger = log.VKCoreLogger.getLogger();
  let count = 0;
  const logError = (error: unknown) => {
    // Some error events have no error, such as those about layout loops of a `ResizeObserver`.
    if (error && ++count <= maxUncaughtErrors) logger.error('Uncaught error: ', error);
  };
  page.addEventListener('error', (event) => event instanceof ErrorEvent && logError(event.error), { signal: ended });
  page.addEventListener(
    'unhandledrejection',
    (event) => event instanceof PromiseRejectionEvent && logError(event.reason),
    {
      signal: ended,
    },
  );
}

export function getLogger(): typeof Logger {
  return Logger;
}

export function enableConsoleLogging(): void {
  Logger.option('writer', null);
  log.VKCoreLogger.getLogger().enableConsoleLogging();
}

const frameworkLevels: Readonly<Record<string, number>> = {
  none: Logger.LEVEL_NONE,
  error: Logger.LEVEL_ERROR,
  warn: Logger.LEVEL_WARN,
  info: Logger.LEVEL_INFO,
  log: Logger.LEVEL_LOG,
};

/**
 * Accepts the core's levels: "none", "error", "warn", "info" and "trace". The framework has "log" instead of "trace".
 */
export function setLogLevel(name: string): void {
  Logger.option('level', frameworkLevels[name] ?? Logger.LEVEL_ERROR);
  log.VKCoreLogger.getLogger().setLogLevel(name);
}

/** Sets the log level from the developer settings. */
export function useChosenLogLevel(): void {
  const { logLevel } = readDeveloperSettings();
  if (typeof logLevel === 'string') setLogLevel(logLevel);
}
