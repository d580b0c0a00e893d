/**
 * English texts for a missing slider value and both range thumbs.
 */
export const strings = {
  noValue: 'A slider needs a value.',
  lowerValueThumb: 'from',
  higherValueThumb: 'to',
};
