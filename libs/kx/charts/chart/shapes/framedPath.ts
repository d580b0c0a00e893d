import { Stroke } from '../../../plx/scene/stroke.ts';
import { Path } from '../../../plx/shapes/path.ts';
import { SelectionEffectUtils } from '../../../plx/shapes/selectionEffectUtils.ts';
import type { Shape } from '../../../plx/shapes/shape.ts';

/** How wide the two lines around a chosen shape are. The inner one lies inside its edge, the outer one around it. */
export interface FrameWidths {
  readonly inner: number;
  readonly outer: number;
  readonly outerHovered: number;
}

/** A shape that wears a frame of two colours while it is selected or pointed at, without covering what lies beside it. */
export abstract class FramedPath extends Path {
  protected abstract readonly FrameWidths: FrameWidths;

  /** The path data with all edges moved inwards. */
  protected abstract getOutline(inset: number): string;

  setFrameColors(dataColor: string, innerColor: string, outerColor: string): void {
    const { inner, outer, outerHovered } = this.FrameWidths;
    const hoverColor = SelectionEffectUtils.getHoverBorderColor(dataColor);
    const inside = new Stroke(innerColor, 1, inner);
    // The inner half of these lies under the shape that is drawn on top.
    this.setHoverStroke(inside, new Stroke(hoverColor, 1, 2 * outerHovered));
    this.setSelectedStroke(inside, new Stroke(outerColor, 1, 2 * outer));
    this.setSelectedHoverStroke(inside, new Stroke(hoverColor, 1, 2 * outer));
  }

  override copyShape(): Shape {
    return new Path(this.getCtx(), this.getOutline(this.FrameWidths.inner / 2));
  }
}
