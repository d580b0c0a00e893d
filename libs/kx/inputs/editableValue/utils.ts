export { getAttributeValue, initializeOptionsFromDom } from './domOptions.ts';
export { _getKxLabelAriaLabelledBy } from './labels.ts';
export { setPickerAttributes } from './pickerAttributes.ts';
export { readOnlyOptionOptions } from './validationRequest.ts';
export { _GetNormalizedValidatorsFromOption } from './validators.ts';
