import { shareWidths } from './shareWidths.ts';

/** A column whose width follows what is in it. Hidden ones need nothing. */
export interface ContentColumn {
  /** Without breaking words. */
  readonly least: number;
  /** Without breaking lines. */
  readonly full: number;
  readonly maxWidth: number;
  /** Whether the page said how wide it is, so that others give way first and take what is left. */
  readonly isGiven: boolean;
}

const sumOf = (widths: readonly number[]) => widths.reduce((sum, width) => sum + width, 0);

/** Goes from some widths towards wider ones, as far as there is room: each column as far on its way as all others. */
function widen(from: readonly number[], to: readonly number[], room: number): readonly number[] {
  const [start, end] = [sumOf(from), sumOf(to)];
  const part = Math.max(0, (room - start) / (end - start));
  let wanted = 0;
  let added = 0;
  return from.map((width, index) => {
    wanted += ((to[index] ?? 0) - width) * part;
    const whole = Math.round(wanted) - added;
    added += whole;
    return width + whole;
  });
}

/**
 * Shares the room out as browsers do for tables: first each column gets its least width, then those with a given one have it, then
 * the others theirs in full. What is left goes to these by what they need, or to all where each one is given. Without enough room, the
 * table is wider than its place.
 */
export function shareByContent(columns: readonly ContentColumn[], room: number): readonly number[] {
  const least = columns.map((column) => column.least);
  const given = columns.map((column) => (column.isGiven ? column.full : column.least));
  const full = columns.map((column) => column.full);
  if (room < sumOf(given)) return widen(least, given, room);
  if (room < sumOf(full)) return widen(given, full, room);
  const hasOthers = columns.some((column) => !column.isGiven && column.full > 0);
  const growing = columns.map((column) => ({
    width: column.isGiven && hasOthers ? column.full : undefined,
    weight: column.full,
    minWidth: column.full,
    maxWidth: column.maxWidth,
    isHidden: column.full === 0,
  }));
  return shareWidths(growing, room);
}
