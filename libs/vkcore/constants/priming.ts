export const priming = {
  /** Local-store keys of the data that decides which records to download ahead of time. */
  SAVED_SEARCH_USE_KEY: 'saved_search_use',
  TRAVERSAL_TIMES_KEY: 'traversal_times',
  /** Session-store key: "true" if all these records have been downloaded. */
  HAS_TRAVERSED: 'hasTraversed',
} as const;
