import { checkType } from '../../elements/checkType.ts';
import { KestrixElementError } from '../../elements/elementError.ts';
import type { PropertiesMetadata } from '../../elements/metadata.ts';
import { checkEnumValues, getPropertyMetadata } from '../../elements/propertyMetadata.ts';

/** Checks what a template sets on the element that it describes, as that element would. Returns the value to take. */
export function validateProperty(
  template: Element,
  properties: PropertiesMetadata,
  path: readonly string[],
  value: unknown,
): unknown {
  const name = path.join('.');
  const metadata = getPropertyMetadata(name, properties);
  if (!metadata) return value;
  const content = template instanceof HTMLTemplateElement ? template.content : template;
  const element = content.firstElementChild ?? template;
  try {
    checkEnumValues(element, name, value, metadata);
  } catch (error) {
    if (error instanceof Error) throw new KestrixElementError(template, error.message, { cause: error });
    throw error;
  }
  return checkType(element, name, value, metadata);
}
