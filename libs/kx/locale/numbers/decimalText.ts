const intlModes = {
  UP: 'expand',
  DOWN: 'trunc',
  FLOOR: 'floor',
  CEILING: 'ceil',
  HALF_UP: 'halfExpand',
  HALF_DOWN: 'halfTrunc',
  HALF_EVEN: 'halfEven',
} as const;

export type RoundingMode = keyof typeof intlModes;

export const roundingModes = Object.keys(intlModes);

/** Maximum number of fraction digits that `Intl` accepts on every platform. */
const intlFractionDigits = 20;

const rounders = new Map<string, Intl.NumberFormat>();

function rounderFor(mode: RoundingMode, fractionDigits: number): Intl.NumberFormat {
  const key = `${mode}${fractionDigits}`;
  let rounder = rounders.get(key);
  if (!rounder) {
    rounder = new Intl.NumberFormat('en', {
      useGrouping: false,
      maximumFractionDigits: Math.min(fractionDigits, intlFractionDigits),
      roundingMode: intlModes[mode],
    });
    rounders.set(key, rounder);
  }
  return rounder;
}

/** Returns the shortest text for a number, without exponent and sign: 1.5e-7 is "0.00000015". */
export function magnitudeText(value: number): string {
  const [digits = '', exponent] = String(Math.abs(value)).split('e');
  if (exponent === undefined) return digits;
  const places = Number(exponent);
  const [whole = '', fraction = ''] = digits.split('.');
  return places < 0 ? `0.${'0'.repeat(-places - 1)}${whole}${fraction}` : `${whole}${fraction.padEnd(places, '0')}`;
}

/**
 * Multiplies a number by a power of ten without rounding errors: 1.1 becomes 0.011 with -2 places, but 1.1 / 100 is
 * slightly different.
 */
export function shiftPoint(value: number, places: number): number {
  if (!places || !Number.isFinite(value)) return value;
  const [digits, exponent = '0'] = String(value).split('e');
  return Number(`${digits}e${Number(exponent) + places}`);
}

/** Below this limit, errors of binary arithmetic are too small to affect rounding. */
const exactLimit = 2 ** 50;

/**
 * Returns the magnitude after rounding in binary arithmetic, with halves up: -1.25 becomes 1.2. 1.005 becomes 1.00,
 * because its binary value is slightly lower.
 */
function roundedBinary(value: number, fractionDigits: number): string {
  const factor = 10 ** fractionDigits;
  const scaled = Math.round(value * factor);
  if (Math.abs(scaled) < exactLimit) {
    const digits = String(Math.abs(scaled)).padStart(fractionDigits + 1, '0');
    const point = digits.length - fractionDigits;
    return fractionDigits ? `${digits.slice(0, point)}.${digits.slice(point)}` : digits;
  }
  const text = magnitudeText(value);
  const point = text.indexOf('.');
  const isRounded = point < 0 || text.length - point - 1 <= fractionDigits;
  return isRounded || !Number.isFinite(scaled) ? text : magnitudeText(scaled / factor);
}

/**
 * Returns the magnitude with a maximum number of fraction digits. It can end with zeros. Named modes use the decimal
 * digits that people see, so that 1.35 is exactly halfway between 1.3 and 1.4.
 */
export function roundedMagnitude(value: number, fractionDigits: number, mode: RoundingMode | undefined): string {
  if (!mode) return roundedBinary(value, fractionDigits);
  return rounderFor(mode, fractionDigits).format(`${value}`).replace('-', '');
}
