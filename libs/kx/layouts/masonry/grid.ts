import type { Span } from './packing.ts';
import { isResizing } from './tileMotion.ts';
import { getSpan } from './tileSizes.ts';

/** In pixels. */
export interface Size {
  readonly width: number;
  readonly height: number;
}

export interface Grid {
  readonly columnCount: number;
  readonly cell: Size;
  /** Distance of the first cell from the inner edge of the layout's borders, in pixels. */
  readonly start: number;
  readonly top: number;
}

const lengthOf = (value: string) => Number.parseFloat(value) || 0;

/** Returns the size of a tile with its margins. Computed styles include fractions of pixels and ignore transforms. */
function outerSizeOf(tile: HTMLElement): Size {
  const { width, height, marginLeft, marginRight, marginTop, marginBottom } = getComputedStyle(tile);
  return {
    width: lengthOf(width) + lengthOf(marginLeft) + lengthOf(marginRight),
    height: lengthOf(height) + lengthOf(marginTop) + lengthOf(marginBottom),
  };
}

/** Derives the size of a cell from a tile, so that style sheets can set it. Undefined if no tile can be measured. */
function measureCell(tiles: readonly HTMLElement[]): Size | undefined {
  const measurableTiles = tiles.filter((tile) => !isResizing(tile)).map((tile) => [tile, getSpan(tile)] as const);
  // Wide tiles may have been shrunk to the width of the layout.
  const [narrowest] = measurableTiles.toSorted(([, first], [, second]) => first.columns - second.columns);
  if (!narrowest) return undefined;
  const [tile, span]: readonly [HTMLElement, Span] = narrowest;
  const { width, height } = outerSizeOf(tile);
  return width > 0 && height > 0 ? { width: width / span.columns, height: height / span.rows } : undefined;
}

export function measureGrid(root: HTMLElement, tiles: readonly HTMLElement[], previous: Grid | undefined): Grid {
  const style = getComputedStyle(root);
  const start = lengthOf(style.paddingInlineStart);
  const cell = measureCell(tiles) ?? previous?.cell ?? { width: 1, height: 1 };
  const availableWidth = root.clientWidth - start - lengthOf(style.paddingInlineEnd);
  // Allows for one more pixel, since the browser rounds the width of the layout.
  const columnCount = Math.max(Math.floor((availableWidth + 1) / cell.width), 1);
  return { columnCount, cell, start, top: lengthOf(style.paddingBlockStart) };
}
