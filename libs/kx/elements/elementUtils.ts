export { isValidCustomElementName } from './elementNames.ts';
export { comparePropertyValues } from './propertyValues.ts';
export { getSupportedTypes } from './supportedTypes.ts';
export { getUniqueId } from './uniqueId.ts';
