/**
 * English texts for selecting and loading tree nodes, with `{nodeText}` for the node concerned.
 */
export const strings = {
  treeViewSelectorAria: 'Select {rowKey}',
  retrievingDataAria: 'Loading {nodeText}',
  receivedDataAria: '{nodeText} is loaded',
  msgFetchingData: 'Loading',
  msgNoData: 'Nothing to show',
  msgFetchFailed: 'Couldn’t load all data.',
  labelRetry: 'Try again',
};
