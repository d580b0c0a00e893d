/*
 * Turns attribute text into a value of the type declared for the property. The work is done by two
 * parsers that take the tag and id as plain strings and throw ordinary errors. Only
 * attributeToPropertyValue wraps such an error in one that carries the element; the other
 * functions let it through.
 */
import { KestrixElementError } from './elementError.ts';
import type { PropertyMetadata } from './metadata.ts';
import { getSupportedTypes } from './supportedTypes.ts';

/** Converts the text of an attribute to the type of its property. */
export function attributeToPropertyValue(
  element: Element,
  attribute: string,
  value: string | null | undefined,
  metadata: PropertyMetadata,
): unknown {
  if (value === null || value === undefined) return undefined;
  try {
    return coerceValue(element, attribute, value, metadata.type);
  } catch (error) {
    const detail = error instanceof Error ? (error.stack ?? error.message) : String(error);
    const message = `Error while parsing parsing attribute ${attribute}. ${detail}`;
    throw new KestrixElementError(element, message, { cause: error });
  }
}

export function coerceValue(element: Element, attribute: string, value: string, type: string | undefined): unknown {
  return parseAttributeValue(element.localName, attribute, value, type, element.id);
}

export function coerceBooleanValue(
  element: Element,
  attribute: string,
  value: string | null | undefined,
  type: string | undefined,
): boolean {
  return parseBooleanValue(element.localName, attribute, value, type, element.id);
}

export function parseAttributeValue(
  tag: string,
  attribute: string,
  value: string,
  type: string | undefined,
  id: string,
): unknown {
  const subject = `Unable to parse ${attribute}='${value}' for ${tag} with id '${id}'`;
  if (!type) {
    const reason = 'This attribute only supports data bound values. Check the API doc for supported types';
    throw new Error(`${subject}. ${reason}`);
  }
  const types = getSupportedTypes(type);
  const bracket = value.trimStart().charAt(0);
  // JSON is parsed only if the type accepts that kind of bracket. For a type that accepts just
  // text, '[1]' stays text, while for 'any' malformed JSON throws.
  if ((bracket === '[' && (types.array || types.any)) || (bracket === '{' && (types.object || types.any))) {
    try {
      return JSON.parse(value);
    } catch (error) {
      const reason = 'Check the value for correct JSON syntax, e.g. double quoted strings.';
      throw new Error(`${subject} to a JSON Object. ${reason} ${error}`, { cause: error });
    }
  }
  // Text wins over the types below, so '5' stays text if the type accepts both text and numbers.
  if (types.string || types.any) return value;
  if (types.boolean) return parseBooleanValue(tag, attribute, value, type, id);
  // Blank text counts as 0.
  const number = Number(value);
  if (types.number && !Number.isNaN(number)) return number;
  throw new Error(`${subject} to a ${type}.`);
}

export function parseBooleanValue(
  tag: string,
  attribute: string,
  value: string | null | undefined,
  type: string | undefined,
  id: string,
): boolean {
  // An attribute written without a value arrives as '' and means true. Null gives true as well, so
  // callers must deal with an absent attribute first.
  if (value === null || value === undefined || value === '' || value === 'true') return true;
  if (value === 'false') return false;
  // Accepts the attribute's own name, as in readonly='READONLY'. Only the value is lowercased, so
  // the name must be passed in lowercase.
  if (value.toLowerCase() === attribute) return true;
  throw new Error(`Unable to parse ${attribute}='${value}' for ${tag} with id '${id}' to a ${type}.`);
}
