export const strings = {
  labelAccArrowPreviousPage: 'Previous page',
  labelAccArrowNextPage: 'Next page',
  tipArrowPreviousPage: 'Back',
  tipArrowNextPage: 'Next',
  labelPageInformation: 'Page {pageNum} of {pageMax}',
};
