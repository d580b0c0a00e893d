import type { Id } from '../component/contract.ts';
import { PolygonUtils } from '../geom/polygonUtils.ts';
import type { Rectangle } from '../geom/rectangle.ts';
import type { Context } from '../scene/context.ts';
import type { Displayable } from '../scene/displayable.ts';
import { Shape } from './shape.ts';

/** Base class of shapes with straight lines through the points x0, y0, x1, y1 and so on. */
export abstract class PolyShape extends Shape {
  #points: readonly number[] = [];

  constructor(context: Context, tag: 'polygon' | 'polyline', points: readonly number[] = [], id?: Id) {
    super(context, tag, id);
    this.setPoints(points);
  }

  getPoints(): readonly number[] {
    return this.#points;
  }

  setPoints(points: readonly number[]): this {
    this.#points = points;
    return this.SetSvgProperty('points', points.join(' '));
  }

  override getDimensionsSelf(target?: Displayable): Rectangle {
    return this.ConvertCoordSpaceRect(PolygonUtils.getDimensions(this.#points), target);
  }
}
