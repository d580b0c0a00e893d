/**
 * English texts for leaving or clearing a search without suggestions.
 */
export const strings = {
  cancel: 'Back',
  clear: 'Clear',
  noSuggestionsFound: 'No suggestions',
};
