// A separate module, so that these can load without demo data, scripts and the assistant's map.
export { applicationDefinition, keywords, staticFeatures, variantDefinition } from 'definition';
