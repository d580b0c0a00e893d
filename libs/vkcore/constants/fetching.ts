export const fetching = {
  /** Records of a page. */
  FETCH_LIMIT: 50,
  /** Local-store key of what the user picked in search results: a list of JSON texts. */
  RECENT_SEARCHED_ITEMS: 'searched_items_list',
  /** How alike the name of a saved search is at least to what a user calls it, from 0 to 1. */
  GLOBAL_SAVED_SEARCH_THRESHOLD: 0.6,
  /** The member in which the GraphQL service's description tells its version, and the status when that is the latest. */
  GQL_VERSION: 'version',
  GQL_NOT_MODIFIED: 304,
} as const;
