/**
 * Texts for loading, empty and failed states, with a retry label.
 */
export const strings = {
  msgFetchingData: 'Loading',
  msgNoData: 'Nothing to show',
  msgFetchFailed: 'Couldn’t load all data.',
  labelRetry: 'Try again',
};
