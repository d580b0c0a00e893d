export const strings = {
  treeViewSelectorAria: 'Select {rowKey}',
  retrievingDataAria: 'Loading {nodeText}',
  receivedDataAria: '{nodeText} is loaded',
  msgFetchingData: 'Loading',
  msgNoData: 'Nothing to show',
  msgFetchFailed: 'Not everything could be loaded.',
  labelRetry: 'Try again',
};
