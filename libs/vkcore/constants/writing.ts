export const writing = {
  /** What a field with a list of values holds after the user has chosen that none shall be chosen. */
  LOV_NO_CHOICE_VALUE: '(none)',
} as const;
