/** Whether nothing has been chosen or typed yet. */
export function isEmptyValue(value: unknown): boolean {
  if (value === undefined || value === null || Number.isNaN(value)) return true;
  if (typeof value === 'string') return value.trim() === '';
  return Array.isArray(value) && (value.length === 0 || (value.length === 1 && (value[0] ?? null) === null));
}
