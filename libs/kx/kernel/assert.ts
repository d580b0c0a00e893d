/**
 * Throws an ordinary `Error` if a check fails, and narrows the type for the compiler if it passes.
 * The typed checks delegate to `assert`.
 */
export function assert(condition: unknown, message = 'Assertion failed'): asserts condition {
  if (!condition) throw new Error(message);
}

export function assertNumber(value: unknown, message = `${value} is not a number`): asserts value is number {
  assert(typeof value === 'number', message);
}

/**
 * `typeof null` is "object", so null is excluded separately. Arrays pass, but functions don't.
 */
export function assertObject(value: unknown, message = `${value} is not an object`): asserts value is object {
  assert(typeof value === 'object' && value !== null, message);
}

/** For methods that a class declares but doesn't support. */
export function failedInAbstractFunction(): never {
  throw new Error('This operation is not supported');
}
