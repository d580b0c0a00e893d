/** Shown instead of the choices if the set is read-only and nothing is chosen. */
export const strings = { readonlyNoValue: '' };
