export const strings = {
  indexerOthers: '#',
  ariaDisabledLabel: 'Nothing there',
  ariaOthersLabel: 'Others',
  ariaInBetweenText: 'Between {first} and {second}',
};
