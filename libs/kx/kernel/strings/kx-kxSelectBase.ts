/**
 * English texts for a selection, with `{num}` for the matches found.
 */
export const strings = {
  cancel: 'Back',
  labelAccClearValue: 'Clear',
  noMatchesFound: 'No matches',
  multipleMatchesFound: 'Matches: {num}',
  nOrMoreMatchesFound: '{num} or more matches',
};
