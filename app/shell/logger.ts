import { Logger } from 'kxs/kxlogger';
import { log, Runtime, util } from 'vkcore';
import { readDeveloperSettings } from './developerSettings.ts';

/**
 * What the framework has to say goes into the app's own log, until the app ends. In a browser that is kept where the
 * export reads it, but for developers, who look for it in the console.
 */
export function joinLogs(): void {
  if (!util.Utility.isOnDevice() && !import.meta.env.DEV) log.VKCoreLogger.getLogger().enableDocumentStoreLogging();
  Runtime.current.ended.addEventListener('abort', () => Logger.option({ level: Logger.LEVEL_ERROR, writer: null }));
  Logger.option('writer', log.VKCoreLogger.getLogger().getLogWriter());
}

/** So many say what is wrong. One that comes with every frame, or from the log itself, would never end. */
const maxUncaughtErrors = 50;

/** What no code has caught is in the log too, or nobody could tell why a button does nothing. */
export function logUncaughtErrors({ ended }: Runtime, page: EventTarget = window): void {
  const logger = log.VKCoreLogger.getLogger();
  let count = 0;
  const note = (error: unknown) => {
    // Browsers tell of some things without an error, such as of a layout that took another round.
    if (error && ++count <= maxUncaughtErrors) logger.error('Nobody has caught this: ', error);
  };
  page.addEventListener('error', (event) => event instanceof ErrorEvent && note(event.error), { signal: ended });
  page.addEventListener('unhandledrejection', (event) => event instanceof PromiseRejectionEvent && note(event.reason), {
    signal: ended,
  });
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

/** The core's levels: "none", "error", "warn", "info" and "trace". The framework has "log" in place of the last one. */
export function setLogLevel(name: string): void {
  Logger.option('level', frameworkLevels[name] ?? Logger.LEVEL_ERROR);
  log.VKCoreLogger.getLogger().setLogLevel(name);
}

/** As the settings for developers say. */
export function useChosenLogLevel(): void {
  const { logLevel } = readDeveloperSettings();
  if (typeof logLevel === 'string') setLogLevel(logLevel);
}
