import type { RoundingMode } from './decimalText.ts';

export type NumberStyle = 'decimal' | 'currency' | 'percent' | 'unit' | 'perMill';

/**
 * "short" and "long" shorten large numbers, to 1.5K and 1.5 thousand. Such numbers can be formatted, but not parsed.
 */
export type NumberFormatName = 'standard' | 'short' | 'long';

/** Format of numbers. Defaults come from the locale. */
export interface NumberOptions {
  readonly style?: NumberStyle;
  readonly decimalFormat?: NumberFormatName;
  readonly currencyFormat?: NumberFormatName;
  /** An ISO 4217 code, such as "EUR". */
  readonly currency?: string;
  readonly currencyDisplay?: 'symbol' | 'code' | 'name';
  readonly unit?: 'byte' | 'bit';
  /** A Unicode LDML decimal pattern, such as "#,##0.00;(#,##0.00)". It overrides the options for digits. */
  readonly pattern?: string;
  readonly minimumIntegerDigits?: number;
  readonly minimumFractionDigits?: number;
  /** Has no effect on a currency with a usual number of digits, unless the minimum is also given. */
  readonly maximumFractionDigits?: number;
  readonly useGrouping?: boolean;
  readonly roundingMode?: RoundingMode;
  /** Whether typed numbers are rounded to the digits that are shown. */
  readonly roundDuringParse?: boolean;
  /** "full" also reads a number within other text. With any other value, the text must have the expected format. */
  readonly lenientParse?: string;
  readonly separators?: { readonly decimal?: string; readonly group?: string };
  /** Key of the digits to use instead of those of the locale, such as "latn" or "arab". */
  readonly nu?: string;
}

/** Options with defaults from the locale and the pattern. */
export interface ResolvedNumberOptions extends NumberOptions {
  readonly locale: string;
  readonly style: NumberStyle;
  readonly useGrouping: boolean;
  readonly numberingSystem: string;
  readonly minimumIntegerDigits: number;
  readonly minimumFractionDigits: number;
  readonly maximumFractionDigits: number;
  readonly lenientParse: string;
  /** Keyboard with which the format can be typed. */
  readonly virtualKeyboardHint: 'number' | 'text';
}
