export const database = {
  /** The document database that keeps records in the place of the SQL one. */
  RECORD_CACHE_STORE: 'recordCache',
  /** Key of the `preferences` table: the most bytes that the database may take, chosen by the user. */
  OFFLINE_STORAGE_USER_PREFERENCE_KEY: 'offline_storage_limit',
  /** Seconds within which opening a record once more is not another use of it. */
  detailViewAccessInterval: 60,
  /** Attribute of a record's values that says whether it is a favourite of the user's. */
  USER_FAVORITE_FIELD: '_userFavorite',
} as const;
