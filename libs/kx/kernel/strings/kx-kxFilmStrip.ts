/**
 * English texts for paging, with `{pageNum}` and `{pageMax}` for the position.
 */
export const strings = {
  labelAccArrowPreviousPage: 'Previous page',
  labelAccArrowNextPage: 'Next page',
  tipArrowPreviousPage: 'Previous',
  tipArrowNextPage: 'Next',
  labelPageInformation: 'Page {pageNum} of {pageMax}',
};
