/**
 * English texts for a table's loading states and row selection.
 */
export const strings = {
  msgNoData: 'Nothing here yet',
  msgInitializing: 'Getting ready …',
  msgFetchingData: 'Loading …',
  labelSelectRow: 'Select this row',
  labelSelectAllRows: 'Select all rows',
};
