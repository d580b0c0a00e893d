/**
 * English texts for a value's loading state, requirement and help link.
 */
export const strings = {
  loading: 'Loading',
  requiredText: 'Required',
  helpSourceText: 'Learn more',
};
