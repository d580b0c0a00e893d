/*
 * Draws the shapes of a rating and computes the rectangles that decide where they stand and how
 * much of them can be seen. `getCells` turns a layout into one cell per shape, and a `RatingLayer`
 * puts a marker or an image into each cell for a single state. `splitAt` cuts the bounds at a
 * length. Such a part can be passed to `show`, which clips the layer to it, so a shape can be
 * shown in part.
 */
import { Rectangle } from '../../plx/geom/rectangle.ts';
import { ClipPath } from '../../plx/scene/clipPath.ts';
import { Container } from '../../plx/scene/container.ts';
import type { Context } from '../../plx/scene/context.ts';
import { SolidFill } from '../../plx/scene/solidFill.ts';
import { ImageMarker } from '../../plx/shapes/imageMarker.ts';
import type { Marker } from '../../plx/shapes/marker.ts';
import { SimpleMarker } from '../../plx/shapes/simpleMarker.ts';
import { applyCustomStyle, setBorder } from './gaugeStyle.ts';
import type { RatingLayout } from './ratingLayout.ts';
import type { RatingState } from './ratingOptions.ts';

/** Size of a dot, as a share of its cell. */
const DOT_SIZE = 0.2;

/**
 * An image source takes precedence over the marker, so shape, color and border color have no
 * effect with it.
 */
function createShape(context: Context, state: RatingState, cell: Rectangle, isStretched: boolean): Marker {
  const { x, y } = cell.getCenter();
  if (state.source) {
    const image = new ImageMarker(context, x, y, cell.w, cell.h, { source: state.source });
    if (isStretched) image.setPreserveAspectRatio('none');
    return image;
  }
  const isDot = state.shape === 'dot';
  const [width, height] = isDot ? [DOT_SIZE * cell.w, DOT_SIZE * cell.h] : [cell.w, cell.h];
  // A dot is a circle with a fifth of the cell's width and height. In a cell of 30 by 30 it
  // measures 6 by 6, centered like any other shape.
  const marker = new SimpleMarker(context, isDot ? 'circle' : state.shape, x, y, width, height, {
    keepsAspectRatio: !isStretched,
  });
  if (state.color) marker.setFill(new SolidFill(state.color));
  setBorder(marker, state.borderColor);
  return marker;
}

/** All shapes of a rating in one state. The value determines which part of them is visible. */
export class RatingLayer extends Container {
  readonly shapes: readonly Marker[];

  constructor(context: Context, state: RatingState, cells: readonly Rectangle[], isStretched: boolean) {
    super(context);
    this.shapes = cells.map((cell) => createShape(context, state, cell, isStretched));
    for (const shape of this.shapes) {
      applyCustomStyle(shape, state);
      this.addChild(shape);
    }
  }

  /**
   * Replaces the clip path and leaves the shapes alone, so a new value needs no new markers.
   */
  show({ x, y, w, h }: Rectangle): void {
    const clip = new ClipPath();
    clip.addRect(x, y, w, h);
    this.setClipPath(clip);
  }
}

/** Returns the cells in the order in which they are filled: upward, or in reading direction. */
export function getCells(
  { shapeWidth, shapeHeight, bounds: { x, y, w, h } }: RatingLayout,
  count: number,
  direction: 'up' | 'right' | 'left',
): readonly Rectangle[] {
  return Array.from({ length: count }, (_, index) => {
    if (direction === 'up') {
      // Counts from the bottom edge: with y = 0, h = 100 and a shape height of 20, the first cell
      // is at y = 80 and the second at y = 60.
      return new Rectangle(x + (w - shapeWidth) / 2, y + h - (index + 1) * shapeHeight, shapeWidth, shapeHeight);
    }
    const left = direction === 'left' ? x + w - (index + 1) * shapeWidth : x + index * shapeWidth;
    return new Rectangle(left, y + (h - shapeHeight) / 2, shapeWidth, shapeHeight);
  });
}

/** Splits the row or column after this length, in pixels. */
export function splitAt(
  { x, y, w, h }: Rectangle,
  length: number,
  direction: 'up' | 'right' | 'left',
): readonly [covered: Rectangle, rest: Rectangle] {
  if (direction === 'up') return [new Rectangle(x, y + h - length, w, length), new Rectangle(x, y, w, h - length)];
  // With w = 150 and a length of 60, "left" gives widths of 90 and 60. The covered part is then
  // the right one, which is why the two parts are swapped on return.
  const [left, right] = direction === 'left' ? [w - length, length] : [length, w - length];
  const parts = [new Rectangle(x, y, left, h), new Rectangle(x + left, y, right, h)] as const;
  return direction === 'left' ? [parts[1], parts[0]] : parts;
}
