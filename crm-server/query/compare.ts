import type { Json } from '../route.ts';

const instantPattern = /^\d{4}-\d\d-\d\dT\d\d:\d\d/;

/**
 * Returns a negative number if the value comes first. Compares numbers by size, times by the moment that they stand
 * for, and everything else as text.
 */
export function compare(value: Json, other: string | number): number {
  if (typeof value === 'number' || typeof other === 'number') return Math.sign(Number(value) - Number(other));
  const text = String(value);
  if (instantPattern.test(text) && instantPattern.test(other)) return Math.sign(Date.parse(text) - Date.parse(other));
  return text === other ? 0 : text > other ? 1 : -1;
}
