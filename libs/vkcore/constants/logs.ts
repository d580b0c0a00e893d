export const logs = {
  /** Default number of days before today to include in an exported log. */
  DEFAULT_LOG_EXPORT_WINDOW: 3,
  /** Number of days to keep log files. Each file contains the log of one day. */
  MAX_APPLICATION_LOG_LIFESPAN: 14,
  /** Local-store key: whether to archive uploaded logs on the device. */
  LOG_ARCHIVE_ENABLED: 'log_archive_enabled',
  /** Milliseconds between two uploads of a log, unless the developer settings define another interval. */
  LOG_SYNC_INTERVAL: 24 * 60 * 60 * 1000,
  /** Stands for the assistant in the usage log, where other entries name the view of a record. */
  BOT_VIEW: 'bot',
} as const;
