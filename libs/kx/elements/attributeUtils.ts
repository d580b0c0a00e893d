export {
  attributeToPropertyName,
  eventListenerPropertyToEventType,
  eventTypeToEventListenerProperty,
  isEventListenerProperty,
  propertyNameToAttribute,
  propertyNameToChangeEventType,
} from './attributeNames.ts';
export {
  attributeToPropertyValue,
  coerceBooleanValue,
  coerceValue,
  parseAttributeValue,
  parseBooleanValue,
} from './coercion.ts';
export { getExpressionInfo } from './expressionInfo.ts';
export { getGlobalAttrForProp, getGlobalPropForAttr, isGlobalOrData } from './globalAttributes.ts';
