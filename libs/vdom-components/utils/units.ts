/**
 * Recognizes CSS units and zeros, and completes bare numbers: 12 and "12" become "12px", while
 * "12px", "auto" and 0 come back unchanged.
 */
const units = ['px', '%', 'em', 'rem', 'vh', 'vw'];

export const hasUnit = (value: unknown): boolean =>
  typeof value === 'string' && units.some((unit) => value.endsWith(unit));

export const isNumber = (value: unknown): boolean => typeof value === 'number' || value instanceof Number;

export const isZero = (value: unknown): boolean => value === 0 || value === '0';

/** Adds "px" to numbers without a unit, except for 0. */
export function px<Value>(value: Value): Value | string {
  // Number('') is 0, so without the blank check an empty text would become "px".
  const isNumeric = isNumber(value) || (typeof value === 'string' && value.trim() !== '');
  return !isNumeric || isZero(value) || Number.isNaN(Number(value)) ? value : `${value}px`;
}
