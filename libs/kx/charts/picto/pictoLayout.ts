import type { Point } from '../../plx/geom/point.ts';
import type { LayoutOrigin } from './pictoChartOptions.ts';

interface PictoSizes {
  readonly width: number;
  readonly height: number;
  /** Size of a pictogram if there is enough space, in pixels. */
  readonly size: number;
  readonly gapRatio: number;
}

export interface PictoDirections {
  /** True if the pictograms fill columns instead of rows. */
  readonly isVertical: boolean;
  readonly isRightToLeft: boolean;
  readonly isBottomToTop: boolean;
}

export interface PictoLayout {
  readonly size: number;
  readonly centers: readonly Pick<Point, 'x' | 'y'>[];
}

/** Maximum number of pictograms. More can't be told apart on any screen, and would only slow down the browser. */
const MAX_PICTOGRAMS = 1000;

export function getDirections(
  layout: 'horizontal' | 'vertical' | undefined,
  origin: LayoutOrigin = 'topStart',
  isPageRightToLeft = false,
): PictoDirections {
  return {
    isVertical: layout === 'vertical',
    isRightToLeft: origin.endsWith('End') !== isPageRightToLeft,
    isBottomToTop: origin.startsWith('bottom'),
  };
}

/** Returns the number of pictograms for each item. If there are too many, each pictogram represents several units. */
export function countPictograms(counts: readonly number[]): readonly number[] {
  const wholeCounts = counts.map((count) => (Number.isFinite(count) ? Math.max(0, Math.round(count)) : 0));
  const total = wholeCounts.reduce((sum, count) => sum + count, 0);
  const unit = Math.max(1, Math.ceil(total / MAX_PICTOGRAMS));
  return wholeCounts.map((count) => Math.ceil(count / unit));
}

/** Makes the pictograms as large as the space allows, up to their preferred size. */
export function layoutPictograms(count: number, sizes: PictoSizes, directions: PictoDirections): PictoLayout {
  const { width, height, size, gapRatio } = sizes;
  const { isVertical, isRightToLeft, isBottomToTop } = directions;
  const [along, across] = isVertical ? [height, width] : [width, height];
  const preferredCell = size * (1 + gapRatio);
  // The last cell of a line needs no gap.
  const getCellSize = (perLine: number) => {
    const lines = Math.ceil(count / perLine);
    return Math.min(
      preferredCell,
      along / (perLine - gapRatio / (1 + gapRatio)),
      across / (lines - gapRatio / (1 + gapRatio)),
    );
  };
  let [bestPerLine, cell] = [1, 0];
  for (let perLine = 1; perLine <= count; perLine++) {
    if (getCellSize(perLine) >= cell) [bestPerLine, cell] = [perLine, getCellSize(perLine)];
    // Longer lines would only make the pictograms smaller.
    if (perLine * cell > along) break;
  }
  const pictogramSize = cell / (1 + gapRatio);
  const centers = Array.from({ length: count }, (_, index) => {
    const [line, indexInLine] = [Math.floor(index / bestPerLine), index % bestPerLine];
    const [column, row] = isVertical ? [line, indexInLine] : [indexInLine, line];
    const [x, y] = [column * cell + pictogramSize / 2, row * cell + pictogramSize / 2];
    return { x: isRightToLeft ? width - x : x, y: isBottomToTop ? height - y : y };
  });
  return { size: pictogramSize, centers };
}
