export { getClassSet } from './classSet.ts';
export { getElementInfo } from './elementError.ts';
export { tagNameToElementClassName } from './elementNames.ts';
export { getElementProperty } from './elementProperty.ts';
export { getPropertyValue } from './propertyValues.ts';
export {
  getElementBridge,
  getElementDescriptor,
  getElementProperties,
  getElementRegistration,
  getElementState,
  getPropertiesForElementTag,
  isComposite,
  isElementRegistered,
  isVComponent,
  registerElement,
} from './registry.ts';
export { canRelocateNode } from './slotGuard.ts';
export { allowSlotRelocation, getSlotAssignment, getSlotMap, isSlotable } from './slots.ts';
