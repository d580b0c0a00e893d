import type { ComponentMessage } from '../../locale/message.ts';
import type { ValidState } from '../editableValue/editableValueOptions.ts';
import type { MessageList } from './messageLists.ts';

/** State of a field's value. */
export interface ValueState<Value, Text> {
  readonly value: Value | null;
  /** The text that the user sees and edits. */
  readonly text: Text;
  /** Null until it is first determined. */
  readonly valid: ValidState | null;
  /** Messages of the application. They are removed when the value changes. */
  readonly custom: MessageList;
  /** Messages of the field that are shown to the user. */
  readonly shown: readonly ComponentMessage[];
  /** Messages of the field that are hidden until `showHidden` is called. */
  readonly hidden: readonly ComponentMessage[];
}

/**
 * Stores the state of a field. Widgets store it in their options. Components render again when it changes. The cause
 * comes from the operation that changed the state. It can be the user's event, for example.
 */
export interface ValueHolder<Value, Text, Cause = unknown> extends ValueState<Value, Text> {
  set(changes: Partial<ValueState<Value, Text>>, cause?: Cause): void;
}

/** Stores the state in its own properties. */
export class PlainHolder<Value, Text, Cause = unknown> implements ValueHolder<Value, Text, Cause> {
  valid: ValidState | null = null;
  custom: MessageList = [];
  shown: readonly ComponentMessage[] = [];
  hidden: readonly ComponentMessage[] = [];

  constructor(
    public value: Value | null,
    public text: Text,
    private readonly changed?: (changes: Partial<ValueState<Value, Text>>, cause?: Cause) => void,
  ) {}

  set(changes: Partial<ValueState<Value, Text>>, cause?: Cause): void {
    Object.assign(this, changes);
    this.changed?.(changes, cause);
  }
}
