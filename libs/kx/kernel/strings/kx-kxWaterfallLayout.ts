export const strings = {
  msgFetchingData: 'Loading',
  msgNoData: 'No data to display',
  msgFetchFailed: 'Couldn’t load all data.',
  labelRetry: 'Try again',
};
