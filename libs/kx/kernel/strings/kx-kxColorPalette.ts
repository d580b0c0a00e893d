/**
 * The English label that a color palette uses for none.
 */
export const strings = { labelNone: 'None' };
