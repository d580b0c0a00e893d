export const strings = {
  msgFetchingData: 'Loading',
  msgNoData: 'Nothing to show',
  msgFetchFailed: 'Not everything could be loaded.',
  labelRetry: 'Try again',
};
