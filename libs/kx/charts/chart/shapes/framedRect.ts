/*
 * Draws a rectangle as one closed path, which is rebuilt from the current box both for the shape
 * and for its inset outlines.
 */
import { Rectangle } from '../../../plx/geom/rectangle.ts';
import type { Context } from '../../../plx/scene/context.ts';
import { FramedPath } from './framedPath.ts';

function draw({ x, y, w, h }: Rectangle, inset = 0): string {
  // The limit keeps the sides from turning negative: a box of 10 by 4 with an inset of 3 gets a
  // margin of 2 and collapses to a flat outline, 6 wide.
  const margin = Math.min(inset, w / 2, h / 2);
  return `M${x + margin} ${y + margin}h${w - 2 * margin}v${h - 2 * margin}h${2 * margin - w}Z`;
}

export class FramedRect extends FramedPath {
  protected override readonly FrameWidths = { inner: 2, outer: 2, outerHovered: 1.25 };
  #box: Rectangle;

  constructor(context: Context, box = new Rectangle()) {
    super(context, draw(box));
    this.#box = box;
  }

  getBox(): Rectangle {
    return this.#box;
  }

  setBox(box: Rectangle): void {
    this.#box = box;
    this.setCmds(draw(box));
  }

  protected override getOutline(inset: number): string {
    return draw(this.#box, inset);
  }
}
