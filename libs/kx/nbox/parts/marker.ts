/*
 * Turns marker options into an image if they have a source, or else into a shape, and then applies
 * border, style and class name to either. For an image, the shape, color and pattern options have
 * no effect.
 */
import type { Context } from '../../plx/scene/context.ts';
import { PatternFill } from '../../plx/scene/patternFill.ts';
import { SolidFill } from '../../plx/scene/solidFill.ts';
import { Stroke } from '../../plx/scene/stroke.ts';
import { ImageMarker } from '../../plx/shapes/imageMarker.ts';
import type { Marker } from '../../plx/shapes/marker.ts';
import { SimpleMarker } from '../../plx/shapes/simpleMarker.ts';
import type { NBoxMarker } from '../nboxOptions.ts';
import { toStyle } from './view.ts';

/**
 * Here x and y are the center, unlike in a Rectangle, where they are a corner.
 */
export interface MarkerBox {
  readonly x: number;
  readonly y: number;
  readonly w: number;
  readonly h: number;
}

/** Creates an image or a shape, centered at x and y. A shape without its own color contrasts with its background. */
export function createMarker(
  context: Context,
  { x, y, w, h }: MarkerBox,
  marker: NBoxMarker,
  contrast: string,
  background: string,
): Marker {
  // The contrast color from the caller is used only if the marker has no color of its own.
  const { source, shape, borderRadius, borderWidth = 0, borderColor, pattern = 'none', color = contrast } = marker;
  const radius = borderRadius === undefined ? {} : { borderRadius };
  // A stroke is centered on the outline, so half of it lies outside the shape. With a size of 12
  // and a border of 2, the shape is drawn with 10 and again covers 12 with its border.
  const node = source
    ? new ImageMarker(context, x, y, w, h, { source, ...radius })
    : new SimpleMarker(context, shape, x, y, w - borderWidth, h - borderWidth, radius);
  if (!source) node.setFill(pattern === 'none' ? new SolidFill(color) : new PatternFill(pattern, color, background));
  if (borderWidth) node.setStroke(new Stroke(borderColor, 1, borderWidth));
  const style = toStyle(marker.svgStyle ?? marker.style);
  if (style) node.setCSSStyle(style);
  const name = marker.svgClassName ?? marker.className;
  if (name) node.setClassName(name);
  // Leaves the mouse events to the part below the marker.
  node.setMouseEnabled(false);
  return node;
}
