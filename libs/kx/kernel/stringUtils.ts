export function isString(value: unknown): value is string {
  return typeof value === 'string';
}

export function isEmpty(value: unknown): boolean {
  return value === '';
}

/** Also true for a text of nothing but blanks. */
export function isEmptyOrUndefined(value: unknown): boolean {
  return value === undefined || value === null || trim(value) === '';
}

/** Other values than texts come back as they are. */
export function trim<T>(value: T): T | string {
  return isString(value) ? value.trim() : value;
}
