/**
 * Runtime checks for values of unknown type; arrays also pass as records.
 */
export function isRecord(value: unknown): value is Readonly<Record<string, unknown>> {
  return typeof value === 'object' && value !== null;
}

export function isPresent(value: unknown): boolean {
  return value !== null && value !== undefined;
}
