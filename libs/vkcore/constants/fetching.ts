export const fetching = {
  /** Records of a page. */
  FETCH_LIMIT: 50,
} as const;
