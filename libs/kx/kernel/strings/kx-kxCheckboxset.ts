/** What stands in place of the choices while nobody may choose and nothing is chosen. */
export const strings = { readonlyNoValue: '' };
