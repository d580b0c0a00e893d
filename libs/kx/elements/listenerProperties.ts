import { eventTypeToEventListenerProperty, propertyNameToChangeEventType } from './attributeNames.ts';
import type { ElementMetadata, PropertyMetadata } from './metadata.ts';

const listener: PropertyMetadata = { _derived: true, _eventListener: true };

/** Adds a property for the listener of each event, including change events, as in "onValueChanged". */
export function addListenerProperties(metadata: ElementMetadata): ElementMetadata {
  const names = Object.keys(metadata.properties ?? {});
  const types = [...names.map(propertyNameToChangeEventType), ...Object.keys(metadata.events ?? {})];
  const listeners = types.map((type) => [eventTypeToEventListenerProperty(type), listener]);
  return { ...metadata, properties: { ...metadata.properties, ...Object.fromEntries(listeners) } };
}
