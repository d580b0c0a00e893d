const day = 24 * 60 * 60 * 1000;

/** What kept answers hold when it is not the records of one type. No resource has such a name. */
const answerTypes = {
  OBJECT_TYPE_LOV: '@lov',
  OBJECT_TYPE_GLOBAL: '@global',
  OBJECT_TYPE_ATTACHMENTS: '@attachments',
} as const;

const retention = {
  /** Days that an answer is kept after it was last stored. */
  URL_RETENTION_DAYS: 30,
  /** Milliseconds. */
  OFFLINE_TRASACTION_LOG_RETENTION_TIME: 30 * day,
} as const;

const smartLists = {
  /** The most records that a list of recents or favourites has. */
  REC_FAV_REC_LIMIT: 50,
  /** A record that was opened more often counts as a favourite ... */
  FAV_COUNT_THRESHOLD: 5,
  /** ... as long as its last use is fewer days ago. */
  FAV_NO_OF_DAYS_LIMIT: 30,
  /** So much that no marked record drops out of the list because others are opened daily. */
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
  /** Attribute of contacts whose values are counted as keywords. */
  FIELD_JOBTITLE: 'JobTitle',
} as const;
