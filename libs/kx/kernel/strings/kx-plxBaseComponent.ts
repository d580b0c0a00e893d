export const strings = {
  labelAndValue: '{0}: {1}',
  labelDataVisualization: 'Data visualization',
};
