/*
 * Turns the space given to a rating into the size of one shape and the bounds of the row or
 * column. Shapes keep their ratio unless stretching is requested, and the row or column is
 * centered along its direction.
 */
import { Rectangle } from '../../plx/geom/rectangle.ts';
import type { RatingOptions } from './ratingOptions.ts';

export interface RatingLayout {
  readonly shapeWidth: number;
  readonly shapeHeight: number;
  /** Bounds of the whole row or column. */
  readonly bounds: Rectangle;
}

/** `ratio` is the width of a shape divided by its height. */
export function layOutRating(
  { max = 5, orientation, size, preserveAspectRatio, __layout }: RatingOptions,
  width: number,
  height: number,
  ratio = 1,
): RatingLayout {
  const gap = size === 'fit' ? (__layout?.outerGap ?? 0) : 0;
  const [availableWidth, availableHeight] = [Math.max(0, width - 2 * gap), Math.max(0, height - 2 * gap)];
  const isVertical = orientation === 'vertical';
  const [cellWidth, cellHeight] = isVertical
    ? [availableWidth, availableHeight / max]
    : [availableWidth / max, availableHeight];
  const isStretched = preserveAspectRatio === 'none';
  // With width 200, height 30, five shapes, no gap and ratio 1, a cell is 40 by 30, so the shape
  // becomes 30 by 30. The row is then 150 long and starts at x = 25.
  const shapeWidth = isStretched ? cellWidth : Math.min(cellWidth, cellHeight * ratio);
  const shapeHeight = isStretched ? cellHeight : shapeWidth / ratio;
  const length = (isVertical ? shapeHeight : shapeWidth) * max;
  const bounds = isVertical
    ? new Rectangle(gap, (height - length) / 2, availableWidth, length)
    : new Rectangle((width - length) / 2, gap, length, availableHeight);
  return { shapeWidth, shapeHeight, bounds };
}
