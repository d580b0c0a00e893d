/**
 * Property names by attribute name. Both are spellings of the same name: "label-hint" is `labelHint`, and dots separate
 * nested properties, as in "display-options.messages". A page uses few names on thousands of elements, so each is
 * converted only once.
 */
const propertyNames = new Map<string, string>();

export function attributeToPropertyName(attribute: string): string {
  let name = propertyNames.get(attribute);
  if (name === undefined) {
    name = attribute.replace(/-([a-z])/g, (_, letter: string) => letter.toUpperCase());
    propertyNames.set(attribute, name);
  }
  return name;
}

export function propertyNameToAttribute(name: string): string {
  return name.replace(/[A-Z]/g, (letter) => `-${letter.toLowerCase()}`);
}

/** Returns the type of the event that reports a new value of this property. */
export function propertyNameToChangeEventType(name: string): string {
  return `${name}Changed`;
}

/** Converts "valueChanged" to "onValueChanged". */
export function eventTypeToEventListenerProperty(type: string): string {
  return `on${type.charAt(0).toUpperCase()}${type.slice(1)}`;
}

export function eventListenerPropertyToEventType(name: string): string {
  return `${name.charAt(2).toLowerCase()}${name.slice(3)}`;
}

export function isEventListenerProperty(name: string): boolean {
  return /^on[A-Z]/.test(name);
}

/** Returns "displayOptions" for "displayOptions.messages". */
export function topLevelName(path: string): string {
  const dot = path.indexOf('.');
  return dot < 0 ? path : path.slice(0, dot);
}
