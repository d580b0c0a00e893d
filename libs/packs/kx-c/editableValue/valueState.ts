import type { ValidState } from '../formField/properties.ts';

/** Stands for the value of a text that the converter could not read. */
export const ConverterErrorSymbol = Symbol('unreadable');

export type Parsed<Value> = Value | null | typeof ConverterErrorSymbol;

/**
 * The value of a field and the text that shows it. A field that shows its value in another way replaces
 * `getValueForValidation` and `refreshDisplayValue`.
 */
export interface ValueState<Value> {
  readonly value: Value | null;
  readonly displayValue: string;
  setValue(this: void, value: Value | null): void;
  setDisplayValue(this: void, text: string): void;
  /** What has to be valid now: what the user sees where that was refused, and otherwise the value. */
  getValueForValidation(this: void, valid: ValidState): Parsed<Value>;
  setValueAfterValidation(this: void, value: Value | null): void;
  /** Shows the value again. */
  refreshDisplayValue(this: void): void;
}
