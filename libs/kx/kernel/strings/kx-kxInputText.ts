/**
 * The English label of the icon that clears a text.
 */
export const strings = { accessibleClearIcon: 'Clear' };
