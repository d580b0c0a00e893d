export const records = {
  /**
   * The key of a record that the server doesn't know yet consists of this prefix, the object ID and this suffix. Server
   * keys are numbers.
   */
  OFFLINE_LOCAL_RECORD_PRIMARY_KEY_PREFIX: 'local_',
  OFFLINE_LOCAL_RECORD_PRIMARY_KEY_SUFFIX: '_key',
  CONFLICT_ID: 'ConflictId',
  ROW_LARGE_CHILD_LIST_CHILD_NAME: 'childName',
  ROW_LARGE_CHILD_LIST_CHILD_VALUE: 'childValue',
  ROW_LARGE_CHILD_LIST_CHILD_URL: 'childUrl',
  DATA_FETCH_SOURCE_LOCAL: 'local',
  DATA_FETCH_SOURCE_REMOTE: 'remote',
  DATA_FETCH_SOURCE_ELASTIC: 'elastic',
  /** Views that a type's shapes are made for. */
  LIST_VIEW: 'list',
  DETAIL_VIEW: 'detail',
  EDIT_VEIW: 'edit',
} as const;
