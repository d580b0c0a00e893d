export const isString = (value: unknown): value is string => typeof value === 'string' || value instanceof String;

/** Texts lose the white space around them, anything else stays as it is. */
export function trim<Value>(value: Value): Value | string {
  return isString(value) ? value.trim() : value;
}

/** Whether it is neither a text with something to read nor a list with something in it. */
export function isEmpty(value: unknown): boolean {
  return isString(value) ? value.trim() === '' : !Array.isArray(value) || value.length === 0;
}

export const isEmptyOrUndefined = (value: unknown): boolean => value === undefined || isEmpty(value);

/** A signed number of 32 bits, the same for the same text on every device. */
export function hashCode(text: string): number {
  let hash = 0;
  for (let at = 0; at < text.length; at += 1) hash = (Math.imul(31, hash) + text.charCodeAt(at)) | 0;
  return hash;
}
