export const fetching = {
  /** Records per page. */
  FETCH_LIMIT: 50,
  /** Local-store key of the search results that the user recently selected: a list of JSON texts. */
  RECENT_SEARCHED_ITEMS: 'searched_items_list',
  /** Minimum similarity between the name of a saved search and the user's words for it, from 0 to 1. */
  GLOBAL_SAVED_SEARCH_THRESHOLD: 0.6,
  /** Member with the version of the GraphQL service's description. */
  GQL_VERSION: 'version',
  GQL_NOT_MODIFIED: 304,
} as const;
