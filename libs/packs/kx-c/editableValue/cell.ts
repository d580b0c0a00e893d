/**
 * A piece of a field's state. What reads it sees the value as it is now, not as it was when the field was last rendered:
 * two things that happen within one task know of each other.
 */
export interface Cell<Value> {
  value: Value;
}
