export const strings = {
  cancel: 'Back',
  labelAccClearValue: 'Clear',
  noMatchesFound: 'No matches',
  multipleMatchesFound: '{num} matches',
  nOrMoreMatchesFound: '{num} or more matches',
};
