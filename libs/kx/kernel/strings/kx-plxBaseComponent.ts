/**
 * Fixed texts, except `labelAndValue`, whose numbered placeholders take two values.
 */
export const strings = {
  labelAndValue: '{0}: {1}',
  labelClearSelection: 'Clear selection',
  labelDataVisualization: 'Data visualization',
  msgFetchFailed: 'Couldn’t load the data.',
};
