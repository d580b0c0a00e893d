/*
 * Groups metadata helpers from the element and kernel modules into one object, whose properties
 * are readonly at compile time only.
 */
import { checkEnumValues, getFlattenedAttributes, getPropertyMetadata } from '../elements/propertyMetadata.ts';
import { deepFreeze } from '../kernel/metadata/deepFreeze.ts';
import { getDefaultValue, getDefaultValues } from '../kernel/metadata/defaultValues.ts';

export const MetadataUtils = {
  checkEnumValues,
  deepFreeze,
  getDefaultValue,
  getDefaultValues,
  getFlattenedAttributes,
  getPropertyMetadata,
} as const;
