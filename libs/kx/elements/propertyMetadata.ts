import { propertyNameToAttribute } from './attributeNames.ts';
import { KestrixElementError } from './elementError.ts';
import type { PropertiesMetadata, PropertyMetadata } from './metadata.ts';

/** The metadata at a dotted path; that of the deepest property on the way where the metadata ends before the path. */
export function getPropertyMetadata(path: string, properties: PropertiesMetadata): PropertyMetadata | undefined {
  const dot = path.indexOf('.');
  const name = dot < 0 ? path : path.slice(0, dot);
  const metadata = Object.hasOwn(properties, name) ? properties[name] : undefined;
  return dot < 0 || !metadata?.properties ? metadata : getPropertyMetadata(path.slice(dot + 1), metadata.properties);
}

/** Whether the metadata goes as deep as the path. The members of a record may also be left open. */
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

/** The attributes of all properties and of those inside them. */
export function getFlattenedAttributes(properties: PropertiesMetadata, prefix = ''): readonly string[] {
  return Object.entries(properties).flatMap(([name, metadata]) => {
    const path = `${prefix}${name}`;
    return [propertyNameToAttribute(path), ...getFlattenedAttributes(metadata.properties ?? {}, `${path}.`)];
  });
}
