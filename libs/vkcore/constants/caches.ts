const day = 24 * 60 * 60 * 1000;

/**
 * Used instead of an object type for cached answers that don't contain the records of one type. No resource has such a
 * name.
 */
const answerTypes = {
  OBJECT_TYPE_LOV: '@lov',
  OBJECT_TYPE_GLOBAL: '@global',
  OBJECT_TYPE_ATTACHMENTS: '@attachments',
} as const;

const retention = {
  /** Days to keep an answer after it was last stored. */
  URL_RETENTION_DAYS: 30,
  /** In milliseconds. */
  OFFLINE_TRASACTION_LOG_RETENTION_TIME: 30 * day,
} as const;

const smartLists = {
  /** Maximum number of records in a list of recents or favorites. */
  REC_FAV_REC_LIMIT: 50,
  /** Records become favorites if they were opened more often than this, and used recently. */
  FAV_COUNT_THRESHOLD: 5,
  /** Days within which the last use counts as recent. */
  FAV_NO_OF_DAYS_LIMIT: 30,
  /**
   * Score of records that the user has marked as favorites. Large enough to keep them in the list, even if other
   * records are opened daily.
   */
  MARKED_FAV_SCORE: 1e25,
} as const;

const calendar = {
  CALENDAR_SYNC_STATE_PENDING: 'pending',
  CALENDAR_SYNC_STATE_PROCESSED: 'processed',
  CALENDAR_STATE_TYPE_UPSYNC: 'upsync_state',
  CALENDAR_STATE_TYPE_DOWNSYNC: 'downsync_state',
} as const;

export const caches = {
  ...answerTypes,
  ...retention,
  ...smartLists,
  ...calendar,
  BI_TYPE_CATALOG: 'catalog',
  BI_TYPE_REPORT: 'report',
  /** Attribute with a contact's job title. The device collects these titles, to recognize them on business cards. */
  FIELD_JOBTITLE: 'JobTitle',
} as const;
