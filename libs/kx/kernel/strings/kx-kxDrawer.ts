/**
 * A general English name for a drawer, without any placeholder.
 */
export const strings = {
  name: 'Panel',
};
