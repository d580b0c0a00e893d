import { numeringSystems } from '../text/digits.ts';
import { shiftPoint } from './decimalText.ts';
import { plainForm } from './plainForm.ts';
import { compactForm, unitForm } from './scaledForms.ts';
import { scientificForm } from './scientificForm.ts';
import type { NumberSettings } from './settings.ts';

function magnitudeForm(value: number, settings: NumberSettings): string {
  if (settings.compactPatterns) return compactForm(value, settings.compactPatterns, settings);
  if (settings.minExponentDigits) return scientificForm(value, settings);
  if (settings.style === 'unit') return unitForm(value, settings);
  return plainForm(value, settings);
}

/** A text counts as the number it reads as; what is no number is "NaN". */
export function formatNumber(value: number | string, settings: NumberSettings): string {
  const number = Number(value);
  const { positive, negative } = settings;
  if (!Number.isFinite(number)) {
    const { infinity } = settings.symbols;
    if (Number.isNaN(number)) return 'NaN';
    return number > 0 ? infinity : `${negative.prefix}${infinity}${negative.suffix}`;
  }
  const scaled = shiftPoint(number, settings.scale);
  const magnitude = magnitudeForm(scaled, settings);
  // What rounds to zero has no sign.
  const { prefix, suffix } = scaled < 0 && /[1-9]/.test(magnitude) ? negative : positive;
  const text = `${prefix}${magnitude}${suffix}`;
  const digits = numeringSystems[settings.digitSystem];
  return digits ? text.replace(/[0-9]/g, (digit) => digits[Number(digit)] ?? digit) : text;
}
