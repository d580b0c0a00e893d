import type { Span } from './packing.ts';

type Length = 1 | 2 | 3;

/** Columns by rows. The style sheet defines the actual sizes. */
export type SizeStyleClass = `kx-masonrylayout-tile-${Length}x${Length}`;

const pattern = /^kx-masonrylayout-tile-([1-3])x([1-3])$/;

/** Returns "" for tiles without a size class. They cover one cell. */
export function getSizeStyleClass(tile: Element): string {
  return [...tile.classList].find((name) => pattern.test(name)) ?? '';
}

export function getSpan(tile: Element): Span {
  const [, columns = 1, rows = 1] = pattern.exec(getSizeStyleClass(tile)) ?? [];
  return { columns: Number(columns), rows: Number(rows) };
}
