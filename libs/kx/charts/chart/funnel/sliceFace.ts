/*
 * Adds selection behavior to a framed path by scaling it about the center of its bounding box.
 * Selecting a face changes its matrix, while the outline for a frame is computed from the path
 * commands, which stay unchanged.
 */
import { PathUtils } from '../../../plx/geom/pathUtils.ts';
import { FramedPath } from '../shapes/framedPath.ts';

/**
 * Total for both sides, so a selected face moves in by half of this at each edge.
 */
const FRAME_ROOM = 3;

/** A selectable face of a slice. It shrinks slightly while selected, so that its frame doesn't cover the neighbors. */
export class SliceFace extends FramedPath {
  protected override readonly FrameWidths = { inner: 2, outer: 2, outerHovered: 1.25 };

  draw(outline: string): void {
    this.setCmds(outline);
  }

  override setSelected(isSelected: boolean): void {
    super.setSelected(isSelected);
    const { x, y, w, h } = PathUtils.getDimensions(this.getCommandsArray());
    const isRoomy = w > 2 * FRAME_ROOM && h > 2 * FRAME_ROOM;
    // Clears the scale of an earlier selection first, so deselected and very small faces end up at
    // full size.
    this.setMatrix();
    if (!isSelected || !isRoomy) return;
    const [scaleX, scaleY] = [(w - FRAME_ROOM) / w, (h - FRAME_ROOM) / h];
    this.setScale(scaleX, scaleY);
    // Scaling works from the origin, so this shift brings the center back: c * s + c * (1 - s) =
    // c.
    this.setTranslate((x + w / 2) * (1 - scaleX), (y + h / 2) * (1 - scaleY));
  }

  protected override getOutline(inset: number): string {
    const commands = this.getCommandsArray();
    const { x, y, w, h } = PathUtils.getDimensions(commands);
    // An inset of 2 scales a length of 40 by 36 / 40 = 0.9. Lengths that the inset would use up
    // stay as they are, which avoids a zero or negative scale.
    const scale = (length: number) => (length > 2 * inset ? (length - 2 * inset) / length : 1);
    const [scaleX, scaleY] = [scale(w), scale(h)];
    return PathUtils.transformPath(commands, (x + w / 2) * (1 - scaleX), (y + h / 2) * (1 - scaleY), scaleX, scaleY);
  }
}
