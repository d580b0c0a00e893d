/** Lists of values, and lists of records that the device makes by itself. */
export const lists = {
  /** The most values that are fetched of a list. */
  CHILD_FETCH_LIMIT: 500,
  /** Resources that hold lists of values when a finder asks for one. */
  TOPLEVEL_FCL_WITHFINDER: ['lookups'],
  MS_IN_A_DAY: 24 * 60 * 60 * 1000,
} as const;
