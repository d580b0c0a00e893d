import type { ComponentMessage } from '../../locale/message.ts';
import type { ValidState } from '../editableValue/editableValueOptions.ts';
import type { MessageList } from './messageLists.ts';

/** What a field knows of its value. */
export interface ValueState<Value, Text> {
  readonly value: Value | null;
  /** What the user sees and writes. */
  readonly text: Text;
  /** Null until something was said of it. */
  readonly valid: ValidState | null;
  /** Messages of the page, which go with the next change of the value. */
  readonly custom: MessageList;
  /** What the field found itself and the user was told. */
  readonly shown: readonly ComponentMessage[];
  /** What it found without being asked, and keeps to itself until `showHidden`. */
  readonly hidden: readonly ComponentMessage[];
}

/**
 * Keeps the state of a field: a widget in its options, a component where changes make it render. The cause is whatever
 * was given to the operation behind the change, such as the user's event.
 */
export interface ValueHolder<Value, Text, Cause = unknown> extends ValueState<Value, Text> {
  set(changes: Partial<ValueState<Value, Text>>, cause?: Cause): void;
}

/** Keeps the state in itself. */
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
