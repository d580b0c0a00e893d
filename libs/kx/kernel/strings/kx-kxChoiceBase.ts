export const strings = {
  cancel: 'Back',
  filterFurther: 'Write more to see other matches',
  noMatchesFound: 'No matches',
  removeEntry: '{label} remove',
  removeByKey: '{label}. Press back space to delete.',
  search: 'search',
  searchField: 'Search field',
};
