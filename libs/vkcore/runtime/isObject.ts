/** Whether a value of unknown origin is an object with members, rather than a list or nothing. */
export const isObject = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null && !Array.isArray(value);
