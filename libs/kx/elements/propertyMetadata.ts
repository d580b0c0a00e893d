import { propertyNameToAttribute } from './attributeNames.ts';
import { KestrixElementError } from './elementError.ts';
import type { PropertiesMetadata, PropertyMetadata } from './metadata.ts';

/**
 * Returns the metadata at a dotted path. If a property on the path declares no members, returns the metadata of that
 * property.
 */
export function getPropertyMetadata(path: string, properties: PropertiesMetadata): PropertyMetadata | undefined {
  const dot = path.indexOf('.');
  const name = dot < 0 ? path : path.slice(0, dot);
  const metadata = Object.hasOwn(properties, name) ? properties[name] : undefined;
  return dot < 0 || !metadata?.properties ? metadata : getPropertyMetadata(path.slice(dot + 1), metadata.properties);
}

/** Whether the metadata declares the whole path. Records don't have to declare their members. */
export function isDeclared(path: string, properties: PropertiesMetadata): boolean {
  const [name = '', ...rest] = path.split('.');
  if (!Object.hasOwn(properties, name)) return false;
  return rest.length === 0 || isDeclared(rest.join('.'), properties[name]?.properties ?? {});
}

export function checkEnumValues(
  element: Element,
  name: string,
  value: unknown,
  { enumValues }: PropertyMetadata,
): void {
  if (typeof value !== 'string' || !enumValues || enumValues.includes(value)) return;
  throw new KestrixElementError(
    element,
    `Invalid value '${value}' found for property '${name}'.Expected one of the following '${enumValues.join(',')}'.`,
  );
}

/** Returns the attribute names of all properties, including nested ones. */
export function getFlattenedAttributes(properties: PropertiesMetadata, prefix = ''): readonly string[] {
  return Object.entries(properties).flatMap(([name, metadata]) => {
    const path = `${prefix}${name}`;
    return [propertyNameToAttribute(path), ...getFlattenedAttributes(metadata.properties ?? {}, `${path}.`)];
  });
}
