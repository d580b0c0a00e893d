import { withErrorInfo } from '../converter/errorInfo.ts';
import { getLatnDigits } from '../text/digits.ts';
import { unifyCharacters } from '../text/unifyCharacters.ts';
import { roundedMagnitude, shiftPoint } from './decimalText.ts';
import { extractNumber, type ReadingSymbols } from './lenientNumber.ts';
import type { NumberSettings } from './settings.ts';
import { withoutWordBehind } from './wordsBehind.ts';

/**
 * What the user typed, with Latin digits. Arabic keyboards have their own digits and separators, also where the locale
 * shows Latin ones.
 */
function unifyTyped(text: string, settings: NumberSettings): string {
  const digits = [settings.digitSystem, 'arab', 'arabext'].reduce(getLatnDigits, text);
  const separators = digits.replaceAll('٫', settings.decimalSeparator).replaceAll('٬', settings.groupingSeparator);
  return unifyCharacters(separators).trim();
}

interface SignedBody {
  readonly sign: '' | '-';
  readonly body: string;
}

/** Takes off what the format writes around a number. A currency's sign may be missing, and so may blanks. */
function withoutAffixes(text: string, settings: NumberSettings): SignedBody | undefined {
  const affixes = [
    { sign: '-', ...settings.negative },
    { sign: '', ...settings.positive },
  ] as const;
  const unsigned = text.replace(/^\+/, '');
  for (const optional of settings.currencySign ? ['', settings.currencySign] : ['']) {
    for (const { sign, prefix, suffix } of affixes) {
      const before = unifyCharacters(prefix.replace(optional, '')).trim();
      const after = unifyCharacters(suffix.replace(optional, '')).trim();
      const end = unsigned.length - after.length;
      if (before.length <= end && unsigned.startsWith(before) && unsigned.endsWith(after)) {
        return { sign, body: unsigned.slice(before.length, end) };
      }
    }
  }
  return undefined;
}

const wellFormed = /^(?:\d+(?:\.\d*)?|\.\d+)(?:e[-+]?\d+)?$/;

/** Rewrites the digits as a plain number. Undefined when they are not written the way the locale does. */
function readBody(body: string, { decimal, group, exponential }: ReadingSymbols): string | undefined {
  const text = body.replaceAll(' ', '').replace(exponential.toLowerCase(), 'e').replace(exponential.toUpperCase(), 'e');
  const point = text.indexOf(decimal);
  const whole = point < 0 ? text : text.slice(0, point);
  const rest = point < 0 ? '' : `.${text.slice(point + decimal.length)}`;
  const number = `${group ? whole.replaceAll(group, '') : whole}${rest}`;
  return wellFormed.test(number) ? number : undefined;
}

function readExpected(text: string, settings: NumberSettings, symbols: ReadingSymbols): string | undefined {
  const signed = withoutAffixes(text, settings);
  const digits = signed && readBody(signed.body, symbols);
  return digits && `${signed.sign}${digits}`;
}

function mismatch(value: string, { style, pattern }: NumberSettings): Error {
  const kind = style === 'currency' || style === 'percent' ? style : 'decimal';
  const error = new Error(`"${value}" is not written as "${pattern}".`);
  return withErrorInfo(error, `${kind}FormatMismatch`, { value, format: pattern });
}

/**
 * Where the comma separates decimals and blanks separate groups, a point is taken for the comma, as number pads have only
 * that; and a comma for the point where amounts of money have a point and all other numbers a comma. But 1.234 may also
 * be meant as a thousand, and then nothing is better than the wrong amount.
 */
function readOtherDecimal(
  text: string,
  { decimal, group }: ReadingSymbols,
  settings: NumberSettings,
): string | undefined {
  const other = decimal === ',' ? '.' : unifyCharacters(settings.symbols.decimal);
  if (other === decimal || other === group || !text.includes(other)) return text;
  if (/(?<!\d)\d{1,3}[.,]\d{3}(?!\d)/.test(text)) return undefined;
  return other === ',' && !text.includes('.') ? text.replace(',', '.') : text;
}

const endOfNumber = /(?<!\p{L})([.,])(\d{1,2})\D*$/u;

/**
 * Whether the last group is too short for one. "12,50" comes from people who write decimals with a comma, or whose number pad
 * has no point, and is no 1250.
 */
function mayEndInDecimals(text: string, { group }: ReadingSymbols, { groupingSize }: NumberSettings): boolean {
  const [, separator, digits = ''] = endOfNumber.exec(text) ?? [];
  return separator === group && digits.length !== groupingSize;
}

/** Reads what a user typed or pasted. Positions of group separators before the last one do not matter. */
export function parseNumber(given: string, settings: NumberSettings): number {
  const typed = unifyTyped(given, settings);
  if (/^[-+]?Infinity$/.test(typed)) return Number(typed);
  const symbols = {
    decimal: unifyCharacters(settings.decimalSeparator),
    group: unifyCharacters(settings.groupingSeparator),
    exponential: unifyTyped(settings.symbols.exponential, settings),
  };
  const text = readOtherDecimal(typed, symbols, settings);
  if (text === undefined || mayEndInDecimals(text, symbols, settings)) throw mismatch(given, settings);
  const expected = readExpected(text, settings, symbols);
  const sized = expected || settings.lenientParse !== 'full' ? undefined : withoutWordBehind(text, settings.words);
  const found = expected ?? (sized ? extractNumber(sized.text, symbols) : '');
  if (!found) throw mismatch(given, settings);
  // Adding 0 turns -0 into 0.
  return shiftPoint(Number(found), (sized?.places ?? 0) - settings.scale) + 0;
}

/** Rounds the magnitude, so that a typed amount and its negative come out alike. */
export function roundParsed(value: number, { maximumFractionDigits, roundingMode }: NumberSettings): number {
  const magnitude = Number(roundedMagnitude(Math.abs(value), maximumFractionDigits, roundingMode));
  return value < 0 ? -magnitude : magnitude;
}
