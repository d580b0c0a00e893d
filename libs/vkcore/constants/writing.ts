export const writing = {
  /** Value of a field with a list of values after the user has chosen none of them. */
  LOV_NO_CHOICE_VALUE: '(none)',
} as const;
