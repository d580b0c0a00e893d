/**
 * English texts for searching, loading and removing choices, with `{label}` for the entry to
 * remove.
 */
export const strings = {
  cancel: 'Back',
  filterFurther: 'Type more to see other matches',
  msgFetchFailed: 'Couldn’t load the options.',
  noMatchesFound: 'No matches',
  removeEntry: 'Remove {label}',
  removeByKey: '{label}. Press Backspace to remove.',
  search: 'Search',
  searchField: 'Search',
};
