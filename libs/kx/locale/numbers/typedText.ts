import { getLatnDigits } from '../text/digits.ts';
import { unifyCharacters } from '../text/unifyCharacters.ts';
import type { NumberSettings } from './settings.ts';

/**
 * What the user typed, with Latin digits. Arabic keyboards have their own digits and separators, also where the locale
 * shows Latin ones.
 */
export function unifyTyped(text: string, settings: NumberSettings): string {
  const digits = [settings.digitSystem, 'arab', 'arabext'].reduce(getLatnDigits, text);
  const separators = digits.replaceAll('٫', settings.decimalSeparator).replaceAll('٬', settings.groupingSeparator);
  return unifyCharacters(separators).trim();
}
