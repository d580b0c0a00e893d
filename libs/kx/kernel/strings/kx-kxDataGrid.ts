/**
 * English texts for a grid that is empty, loading or incomplete.
 */
export const strings = {
  msgNoData: 'Nothing to show',
  msgFetchingData: 'Loading',
  msgFetchFailed: 'Not everything could be loaded.',
  labelRetry: 'Try again',
  expandedText: 'Open',
  collapsedText: 'Close',
};
