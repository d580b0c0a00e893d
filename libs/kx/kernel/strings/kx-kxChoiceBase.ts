export const strings = {
  cancel: 'Back',
  filterFurther: 'Type more to see other matches',
  noMatchesFound: 'No matches',
  removeEntry: 'Remove {label}',
  removeByKey: '{label}. Press Backspace to remove.',
  search: 'Search',
  searchField: 'Search',
};
