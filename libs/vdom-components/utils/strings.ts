export const isString = (value: unknown): value is string => typeof value === 'string' || value instanceof String;

/** Trims texts. Returns other values unchanged. */
export function trim<Value>(value: Value): Value | string {
  return isString(value) ? value.trim() : value;
}

/** True for blank texts and empty arrays, and for all other types of values. */
export function isEmpty(value: unknown): boolean {
  return isString(value) ? value.trim() === '' : !Array.isArray(value) || value.length === 0;
}

export const isEmptyOrUndefined = (value: unknown): boolean => value === undefined || isEmpty(value);

/** Returns a signed 32-bit number that is the same for the same text on every device. */
export function hashCode(text: string): number {
  let hash = 0;
  for (let index = 0; index < text.length; index += 1) hash = (Math.imul(31, hash) + text.charCodeAt(index)) | 0;
  return hash;
}
