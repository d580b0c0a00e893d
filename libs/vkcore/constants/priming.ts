export const priming = {
  /** Local-store keys of what decides which records are read ahead next. */
  SAVED_SEARCH_USE_KEY: 'saved_search_use',
  TRAVERSAL_TIMES_KEY: 'traversal_times',
  /** Session-store key: "true" once all were read. */
  HAS_TRAVERSED: 'hasTraversed',
} as const;
