/*
 * Draws a circle from its center and radius. These are stored as properties that are also SVG
 * attributes, and both copies and the bounding box are computed from them.
 */
import type { Id } from '../component/contract.ts';
import { Rectangle } from '../geom/rectangle.ts';
import type { Context } from '../scene/context.ts';
import type { Displayable } from '../scene/displayable.ts';
import { Shape } from './shape.ts';

export class Circle extends Shape {
  constructor(context: Context, cx = 0, cy = 0, radius = 0, id?: Id) {
    super(context, 'circle', id);
    this.setCx(cx).setCy(cy).setRadius(radius);
  }

  getCx(): number {
    return this.getNumber('cx');
  }

  setCx(cx: number): this {
    return this.SetSvgProperty('cx', cx, 0);
  }

  getCy(): number {
    return this.getNumber('cy');
  }

  setCy(cy: number): this {
    return this.SetSvgProperty('cy', cy, 0);
  }

  getRadius(): number {
    return this.getNumber('r');
  }

  setRadius(radius: number): this {
    return this.SetSvgProperty('r', radius);
  }

  override copyShape(): Shape {
    // Copies only the geometry. The id isn't passed on.
    return new Circle(this.getCtx(), this.getCx(), this.getCy(), this.getRadius());
  }

  override getDimensionsSelf(target?: Displayable): Rectangle {
    const radius = this.getRadius();
    // Box without the stroke: center (10, 20) and radius 5 give x 5, y 15 and a size of 10 by 10.
    const box = new Rectangle(this.getCx() - radius, this.getCy() - radius, 2 * radius, 2 * radius);
    return this.ConvertCoordSpaceRect(box, target);
  }
}
