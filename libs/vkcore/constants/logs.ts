export const logs = {
  /** Default number of days before today to include in an exported log. */
  DEFAULT_LOG_EXPORT_WINDOW: 3,
  /** Days to keep the log of a day. */
  MAX_APPLICATION_LOG_LIFESPAN: 14,
  /** Local-store key: whether to archive uploaded logs on the device. */
  LOG_ARCHIVE_ENABLED: 'log_archive_enabled',
  /** Milliseconds between two uploads of a log, unless the developer settings define another interval. */
  LOG_SYNC_INTERVAL: 24 * 60 * 60 * 1000,
  /** View name for objects that are used in the assistant. The other views show records. */
  BOT_VIEW: 'bot',
} as const;
