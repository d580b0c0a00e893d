/**
 * English names for the arrows that lead forward and back.
 */
export const strings = {
  tipArrowNext: 'Next',
  tipArrowPrevious: 'Previous',
};
