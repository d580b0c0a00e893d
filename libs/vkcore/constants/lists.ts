/** For lists of values, and for lists of records that the device creates itself. */
export const lists = {
  /** Maximum number of values to fetch for a list. */
  CHILD_FETCH_LIMIT: 500,
  /** Resources that contain lists of values if they are queried with a finder. */
  TOPLEVEL_FCL_WITHFINDER: ['lookups'],
  MS_IN_A_DAY: 24 * 60 * 60 * 1000,
} as const;
