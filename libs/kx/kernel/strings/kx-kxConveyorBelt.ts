export const strings = {
  tipArrowNext: 'Next',
  tipArrowPrevious: 'Back',
};
