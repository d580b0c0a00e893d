// A module of their own, so that they load without demo data, scripts and the assistant's map.
export { applicationDefinition, keywords, staticFeatures, variantDefinition } from 'definition';
