/*
 * Draws an icon as one SVG text element that is centered on its origin, and then uses the matrix
 * of its style to turn it and move it into place.
 */
import { Point } from '../geom/point.ts';
import type { IconStyle } from '../scene/classStyles.ts';
import type { Context } from '../scene/context.ts';
import { Displayable } from '../scene/displayable.ts';
import { setAttributes } from '../scene/svgElements.ts';

export interface ButtonIcon {
  /** From `ToolkitUtils.getIconStyle`. */
  readonly style: IconStyle;
  readonly size: number;
  /** Its centre. */
  readonly pos?: Point;
}

/** One character of the icon font, turned as its style sheet says. */
export function createButtonIcon(context: Context, { style, size, pos }: ButtonIcon): Displayable {
  const icon = new Displayable(context, 'text');
  icon.setClassName('kx-fwk-icon kx-plx-icon').setStyle({ fontSize: `${size}px` });
  setAttributes(icon.getElem(), { 'text-anchor': 'middle', 'dominant-baseline': 'central' });
  icon.getElem().textContent = style.character;
  // Without a position, the icon is centered in a square that starts at the origin: size 24 gives
  // (12, 12).
  const { x, y } = pos ?? new Point(size / 2, size / 2);
  icon.setMatrix(style.transform.translate(x, y));
  return icon;
}
