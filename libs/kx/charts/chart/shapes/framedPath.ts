import { Stroke } from '../../../plx/scene/stroke.ts';
import { Path } from '../../../plx/shapes/path.ts';
import { SelectionEffectUtils } from '../../../plx/shapes/selectionEffectUtils.ts';
import type { Shape } from '../../../plx/shapes/shape.ts';

/**
 * Widths of the two lines around a selected or hovered shape. The inner line is inside the shape's edge, the outer one
 * outside.
 */
export interface FrameWidths {
  readonly inner: number;
  readonly outer: number;
  readonly outerHovered: number;
}

/** A shape with a frame of two colors while it's selected or hovered. The frame doesn't cover its neighbors. */
export abstract class FramedPath extends Path {
  protected abstract readonly FrameWidths: FrameWidths;

  /** Returns the path data with all edges moved inwards. */
  protected abstract getOutline(inset: number): string;

  setFrameColors(dataColor: string, innerColor: string, outerColor: string): void {
    const { inner, outer, outerHovered } = this.FrameWidths;
    const hoverColor = SelectionEffectUtils.getHoverBorderColor(dataColor);
    const innerStroke = new Stroke(innerColor, 1, inner);
    // A copy of the shape on top covers the inner half of these strokes.
    this.setHoverStroke(innerStroke, new Stroke(hoverColor, 1, 2 * outerHovered));
    this.setSelectedStroke(innerStroke, new Stroke(outerColor, 1, 2 * outer));
    this.setSelectedHoverStroke(innerStroke, new Stroke(hoverColor, 1, 2 * outer));
  }

  override copyShape(): Shape {
    return new Path(this.getCtx(), this.getOutline(this.FrameWidths.inner / 2));
  }
}
