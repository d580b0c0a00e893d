/**
 * Recognizes a promise by its callable `then`, so thenables of other implementations count too.
 */
export function isPromise<Value>(value: Value | Promise<Value>): value is Promise<Value> {
  return typeof value === 'object' && value !== null && typeof Reflect.get(value, 'then') === 'function';
}
