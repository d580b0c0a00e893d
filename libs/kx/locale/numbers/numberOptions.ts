import type { RoundingMode } from './decimalText.ts';

export type NumberStyle = 'decimal' | 'currency' | 'percent' | 'unit' | 'perMill';

/** Compact forms shorten large numbers: 1.5K is short, 1.5 thousand long. They can be shown, but not read back. */
export type NumberFormatName = 'standard' | 'short' | 'long';

/** How numbers are written. What is missing comes from the locale. */
export interface NumberOptions {
  readonly style?: NumberStyle;
  readonly decimalFormat?: NumberFormatName;
  readonly currencyFormat?: NumberFormatName;
  /** An ISO 4217 code, such as "EUR". */
  readonly currency?: string;
  readonly currencyDisplay?: 'symbol' | 'code' | 'name';
  readonly unit?: 'byte' | 'bit';
  /** A decimal pattern of the Unicode LDML, such as "#,##0.00;(#,##0.00)". The digit options have no effect beside it. */
  readonly pattern?: string;
  readonly minimumIntegerDigits?: number;
  readonly minimumFractionDigits?: number;
  /** Without effect on a currency that has a usual number of digits, unless the minimum is given, too. */
  readonly maximumFractionDigits?: number;
  readonly useGrouping?: boolean;
  readonly roundingMode?: RoundingMode;
  /** Whether what the user typed is rounded to the digits that are shown. */
  readonly roundDuringParse?: boolean;
  /** "full" reads a number among other text, too; anything else takes only texts in the expected format. */
  readonly lenientParse?: string;
  readonly separators?: { readonly decimal?: string; readonly group?: string };
  /** Key of the digits to write with instead of the locale's: "latn", "arab". */
  readonly nu?: string;
}

/** Options with what the locale and the pattern add to them. */
export interface ResolvedNumberOptions extends NumberOptions {
  readonly locale: string;
  readonly style: NumberStyle;
  readonly useGrouping: boolean;
  readonly numberingSystem: string;
  readonly minimumIntegerDigits: number;
  readonly minimumFractionDigits: number;
  readonly maximumFractionDigits: number;
  readonly lenientParse: string;
  /** The keyboard on which the format can be typed. */
  readonly virtualKeyboardHint: 'number' | 'text';
}
