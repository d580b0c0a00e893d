export const logs = {
  /** Days before today whose log an export holds, when its caller names none. */
  DEFAULT_LOG_EXPORT_WINDOW: 3,
  /** Days that a log of one day is kept. */
  MAX_APPLICATION_LOG_LIFESPAN: 14,
  /** Local-store key: whether uploaded logs are archived on the device. */
  LOG_ARCHIVE_ENABLED: 'log_archive_enabled',
  /** Milliseconds between two uploads of a log, unless the developer settings say otherwise. */
  LOG_SYNC_INTERVAL: 24 * 60 * 60 * 1000,
  /** The assistant as a view in which an object is used; the other views are those of records. */
  BOT_VIEW: 'bot',
} as const;
