import { coerceValue } from './coercion.ts';
import { KestrixElementError } from './elementError.ts';
import type { PropertyMetadata } from './metadata.ts';
import { getSupportedTypes, type SupportedTypes } from './supportedTypes.ts';

/**
 * Returns the value to store for a property of this type. CRM records often contain numbers as text and vice versa, so
 * both are converted. Blank text becomes undefined if the property doesn't accept text.
 */
export function checkType(element: Element, name: string, value: unknown, metadata: PropertyMetadata): unknown {
  const types = getSupportedTypes(metadata.type);
  if (value === null || value === undefined || accepts(types, value)) return value;
  if (typeof value === 'string') return value.trim() ? coerceValue(element, name, value, metadata.type) : undefined;
  if (types.string && typeof value !== 'object') return String(value);
  throw new KestrixElementError(
    element,
    `Expected a value of type ${metadata.type} for '${name}', but got ${typeof value}.`,
  );
}

function accepts(types: SupportedTypes, value: unknown): boolean {
  if (!types.typeCount || types.any || types.other) return true;
  if (Array.isArray(value)) return !!types.array;
  switch (typeof value) {
    case 'string':
      return !!types.string;
    case 'number':
      return !!types.number;
    case 'boolean':
      return !!types.boolean;
    default:
      return typeof value === 'object' && !!types.object;
  }
}
