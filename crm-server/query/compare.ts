import type { Json } from '../route.ts';

const instant = /^\d{4}-\d\d-\d\dT\d\d:\d\d/;

/**
 * Returns a negative number if the value comes first. Compares numbers by size, times by the moment that they stand
 * for, and everything else as text.
 */
export function compare(value: Json, wanted: string | number): number {
  if (typeof value === 'number' || typeof wanted === 'number') return Math.sign(Number(value) - Number(wanted));
  const text = String(value);
  if (instant.test(text) && instant.test(wanted)) return Math.sign(Date.parse(text) - Date.parse(wanted));
  return text === wanted ? 0 : text > wanted ? 1 : -1;
}
