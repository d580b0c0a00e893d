export function isString(value: unknown): value is string {
  return typeof value === 'string';
}

export function isEmpty(value: unknown): boolean {
  return value === '';
}

/** Also true for blank text. */
export function isEmptyOrUndefined(value: unknown): boolean {
  return value === undefined || value === null || trim(value) === '';
}

/** Trims text. Returns other values unchanged. */
export function trim<T>(value: T): T | string {
  return isString(value) ? value.trim() : value;
}
