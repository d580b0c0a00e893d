export const database = {
  /** Document database that stores the records if there is no SQL database. */
  RECORD_CACHE_STORE: 'recordCache',
  /** Key in the `preferences` table: the maximum size of the database in bytes, chosen by the user. */
  OFFLINE_STORAGE_USER_PREFERENCE_KEY: 'offline_storage_limit',
  /** Seconds within which opening a record again doesn't count as another use. */
  detailViewAccessInterval: 60,
  /** Attribute that says whether a record is one of the user's favorites. */
  USER_FAVORITE_FIELD: '_userFavorite',
} as const;
