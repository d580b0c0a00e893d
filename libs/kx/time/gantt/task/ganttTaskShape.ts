import type { Context } from '../../../plx/scene/context.ts';
import { Path } from '../../../plx/shapes/path.ts';
import { type Box, getOutline, type Outline } from './taskOutlines.ts';

type Numbers = readonly [x: number, y: number, w: number, h: number];

/** One part of a task: a path that fits its box. */
export class GanttTaskShape extends Path {
  #outline: Outline = 'bar';
  #radius = '0';
  #box: Numbers = [0, 0, 0, 0];

  constructor(context: Context, className: string) {
    super(context);
    this.setClassName(className);
  }

  /** Takes effect when the next box is set. */
  setOutline(outline: Outline, radius: string): void {
    this.#outline = outline;
    this.#radius = radius;
  }

  getBox(): Box {
    const [x, y, w, h] = this.#box;
    return { x, y, w, h };
  }

  getBoxNumbers(): number[] {
    return [...this.#box];
  }

  /** Also used by animations, which lead from one box to another. */
  setBoxNumbers([x = 0, y = 0, w = 0, h = 0]: readonly number[]): void {
    this.#box = [x, y, w, h];
    this.setCmds(getOutline(this.#outline, { x, y, w, h }, this.#radius));
  }

  /** Surrounds another box, with a margin. */
  surround({ x, y, w, h }: Box, margin: number): void {
    if (this.#outline !== 'diamond' || w > 0) {
      this.setBoxNumbers([x - margin, y - margin, w + 2 * margin, h + 2 * margin]);
      return;
    }
    const reach = margin * Math.SQRT2;
    this.setBoxNumbers([x, y - reach, 0, h + 2 * reach]);
  }
}
