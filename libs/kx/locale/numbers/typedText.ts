import { getLatnDigits } from '../text/digits.ts';
import type { NumberSettings } from './settings.ts';

/**
 * Different characters that people take for the same: wide and narrow ones, dashes and minus signs, apostrophes, blanks.
 * Marks of writing direction, which nobody sees or types, go.
 */
export function unifyCharacters(text: string): string {
  return text
    .replace(/[‘’ʼ´`]/g, "'")
    .normalize('NFKC')
    .replace(/\p{Cf}/gu, '')
    .replace(/[\p{Pd}−]/gu, '-')
    .replace(/\s/g, ' ');
}

/**
 * What the user typed, with Latin digits. Arabic keyboards have their own digits and separators, also where the locale
 * shows Latin ones.
 */
export function unifyTyped(text: string, settings: NumberSettings): string {
  const digits = [settings.digitSystem, 'arab', 'arabext'].reduce(getLatnDigits, text);
  const separators = digits.replaceAll('٫', settings.decimalSeparator).replaceAll('٬', settings.groupingSeparator);
  return unifyCharacters(separators).trim();
}
