import { withErrorInfo } from '../converter/errorInfo.ts';
import { getLatnDigits } from '../text/digits.ts';
import { unifyCharacters } from '../text/unifyCharacters.ts';
import { roundedMagnitude, shiftPoint } from './decimalText.ts';
import { extractNumber, type ReadingSymbols } from './lenientNumber.ts';
import type { NumberSettings } from './settings.ts';
import { removeWordAfterNumber } from './wordsAfterNumber.ts';

/**
 * Returns the typed text with Latin digits. Arabic keyboards have their own digits and separators, even if the locale
 * uses Latin ones.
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

/** Removes the texts that the format adds before and after a number. The currency sign and spaces can be missing. */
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

/** Converts the digits to a plain number. Returns undefined if they don't have the format of the locale. */
function readBody(body: string, { decimal, group, exponential }: ReadingSymbols): string | undefined {
  const text = body.replaceAll(' ', '').replace(exponential.toLowerCase(), 'e').replace(exponential.toUpperCase(), 'e');
  const point = text.indexOf(decimal);
  const whole = point < 0 ? text : text.slice(0, point);
  const fraction = point < 0 ? '' : `.${text.slice(point + decimal.length)}`;
  const number = `${group ? whole.replaceAll(group, '') : whole}${fraction}`;
  return wellFormed.test(number) ? number : undefined;
}

function readExpectedFormat(text: string, settings: NumberSettings, symbols: ReadingSymbols): string | undefined {
  const signed = withoutAffixes(text, settings);
  const digits = signed && readBody(signed.body, symbols);
  return digits && `${signed.sign}${digits}`;
}

function mismatch(value: string, { style, pattern }: NumberSettings): Error {
  const kind = style === 'currency' || style === 'percent' ? style : 'decimal';
  const error = new Error(`"${value}" does not match the pattern "${pattern}".`);
  return withErrorInfo(error, `${kind}FormatMismatch`, { value, format: pattern });
}

/**
 * Accepts a point as the decimal separator if the locale uses a comma for decimals and spaces for groups, because
 * number pads only have a point. Accepts a comma if the locale uses a point for amounts of money, but a comma for other
 * numbers. Returns undefined for texts such as 1.234, which can also mean a thousand: no number is better than a wrong
 * amount.
 */
function readOtherDecimal(
  text: string,
  { decimal, group }: ReadingSymbols,
  settings: NumberSettings,
): string | undefined {
  const otherSeparator = decimal === ',' ? '.' : unifyCharacters(settings.symbols.decimal);
  if (otherSeparator === decimal || otherSeparator === group || !text.includes(otherSeparator)) return text;
  if (/(?<!\d)\d{1,3}[.,]\d{3}(?!\d)/.test(text)) return undefined;
  return otherSeparator === ',' && !text.includes('.') ? text.replace(',', '.') : text;
}

const endOfNumber = /(?<!\p{L})([.,])(\d{1,2})\D*$/u;

/**
 * Whether the last group is too short. "12,50" comes from users who write decimals with a comma, or whose number pad
 * has no point. It doesn't mean 1250.
 */
function mayEndInDecimals(text: string, { group }: ReadingSymbols, { groupingSize }: NumberSettings): boolean {
  const [, separator, digits = ''] = endOfNumber.exec(text) ?? [];
  return separator === group && digits.length !== groupingSize;
}

/** Reads a text that the user typed or pasted. Only the position of the last group separator matters. */
export function parseNumber(originalText: string, settings: NumberSettings): number {
  const typed = unifyTyped(originalText, settings);
  if (/^[-+]?Infinity$/.test(typed)) return Number(typed);
  const symbols = {
    decimal: unifyCharacters(settings.decimalSeparator),
    group: unifyCharacters(settings.groupingSeparator),
    exponential: unifyTyped(settings.symbols.exponential, settings),
  };
  const text = readOtherDecimal(typed, symbols, settings);
  if (text === undefined || mayEndInDecimals(text, symbols, settings)) throw mismatch(originalText, settings);
  const expected = readExpectedFormat(text, settings, symbols);
  const scaledNumber =
    expected || settings.lenientParse !== 'full' ? undefined : removeWordAfterNumber(text, settings.words);
  const numberText = expected ?? (scaledNumber ? extractNumber(scaledNumber.text, symbols) : '');
  if (!numberText) throw mismatch(originalText, settings);
  // Adding 0 turns -0 into 0.
  return shiftPoint(Number(numberText), (scaledNumber?.places ?? 0) - settings.scale) + 0;
}

/** Rounds the magnitude, so that an amount and its negative have the same digits. */
export function roundParsed(value: number, { maximumFractionDigits, roundingMode }: NumberSettings): number {
  const magnitude = Number(roundedMagnitude(Math.abs(value), maximumFractionDigits, roundingMode));
  return value < 0 ? -magnitude : magnitude;
}
