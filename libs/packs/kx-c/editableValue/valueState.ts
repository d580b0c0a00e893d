import type { ValidState } from '../formField/properties.ts';

/** Takes the place of the value if the converter can't parse the text. */
export const ConverterErrorSymbol = Symbol('unreadable');

export type Parsed<Value> = Value | null | typeof ConverterErrorSymbol;

/**
 * Value of a field and its display text. Fields that don't show their value as text replace `getValueForValidation` and
 * `refreshDisplayValue`.
 */
export interface ValueState<Value> {
  readonly value: Value | null;
  readonly displayValue: string;
  setValue(this: void, value: Value | null): void;
  setDisplayValue(this: void, text: string): void;
  /** Returns the value to validate: the visible one if it was refused, otherwise the stored one. */
  getValueForValidation(this: void, valid: ValidState): Parsed<Value>;
  setValueAfterValidation(this: void, value: Value | null): void;
  /** Updates the display text from the value. */
  refreshDisplayValue(this: void): void;
}
