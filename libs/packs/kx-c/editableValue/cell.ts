/**
 * A piece of a field's state. Reading it returns the current value, not the one from the last rendering, so that code
 * running in the same task sees earlier changes.
 */
export interface Cell<Value> {
  value: Value;
}
