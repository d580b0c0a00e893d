export const logs = {
  /** Days before today whose log an export holds, when its caller names none. */
  DEFAULT_LOG_EXPORT_WINDOW: 3,
  /** Days that a log of one day is kept. */
  MAX_APPLICATION_LOG_LIFESPAN: 14,
} as const;
