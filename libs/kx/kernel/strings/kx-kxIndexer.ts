/**
 * English texts for an index, including the span between two entries.
 */
export const strings = {
  indexerOthers: '#',
  ariaDisabledLabel: 'No items',
  ariaOthersLabel: 'Others',
  ariaInBetweenText: 'Between {first} and {second}',
};
