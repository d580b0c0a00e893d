import { shareWidths } from './shareWidths.ts';

/** Column whose width depends on its content. Hidden columns need no width. */
export interface ContentColumn {
  /** Width without breaking words, in pixels. */
  readonly least: number;
  /** Width without breaking lines, in pixels. */
  readonly full: number;
  readonly maxWidth: number;
  /** Whether the application has set the width. The other columns shrink first, and get any extra width. */
  readonly isGiven: boolean;
}

const sumOf = (widths: readonly number[]) => widths.reduce((sum, width) => sum + width, 0);

/** Widens all columns towards their target widths by the same fraction, as far as there is room. */
function widen(from: readonly number[], to: readonly number[], room: number): readonly number[] {
  const [start, end] = [sumOf(from), sumOf(to)];
  const fraction = Math.max(0, (room - start) / (end - start));
  let exactAddition = 0;
  let added = 0;
  return from.map((width, index) => {
    exactAddition += ((to[index] ?? 0) - width) * fraction;
    const addition = Math.round(exactAddition) - added;
    added += addition;
    return width + addition;
  });
}

/**
 * Distributes the available width as browsers do for tables: first the minimum widths, then the widths that the
 * application has set, then the full widths of the other columns. Extra width goes to these others in proportion to
 * their content, or to all columns if each one has a set width. Without enough room, the table is wider than its
 * container.
 */
export function shareByContent(columns: readonly ContentColumn[], room: number): readonly number[] {
  const least = columns.map((column) => column.least);
  const withSetWidths = columns.map((column) => (column.isGiven ? column.full : column.least));
  const full = columns.map((column) => column.full);
  if (room < sumOf(withSetWidths)) return widen(least, withSetWidths, room);
  if (room < sumOf(full)) return widen(withSetWidths, full, room);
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
