/*
 * Moves or scales nodes to values taken from a shared point or from a list with a point per node.
 * When the effect is initialized, the base class passes each node with its index, the index
 * selects the point, and the subclass turns it into two animated numbers, one per axis.
 */
import { Point } from '../geom/point.ts';
import type { Context } from '../scene/context.ts';
import type { Displayable } from '../scene/displayable.ts';
import { Animator } from './animator.ts';
import { type Animated, BaseAnimation } from './baseAnimation.ts';

/** A point for all nodes, or a list with one for each. Nodes beyond the list use its last point. */
export type Points = Point | readonly Point[] | undefined;

abstract class AnimByPoints extends BaseAnimation {
  readonly #points: Points;

  constructor(context: Context, objects: Animated, points: Points, duration?: number, delay?: number) {
    super(context, objects, duration, delay);
    this.#points = points;
  }

  protected pointFor(index: number): Point | undefined {
    const points = this.#points;
    // With two points, the nodes from index 2 on get the second one. An empty or undefined list
    // gives undefined, so each subclass supplies its own default.
    return points instanceof Point ? points : (points?.[index] ?? points?.at(-1));
  }

  protected moveTo(object: Displayable, x: number, y: number): void {
    this.Animator.addProp(Animator.TYPE_NUMBER, object, object.getTranslateX, object.setTranslateX, x);
    this.Animator.addProp(Animator.TYPE_NUMBER, object, object.getTranslateY, object.setTranslateY, y);
  }
}

export class AnimMoveBy extends AnimByPoints {
  protected override InitEndState(object: Displayable, index: number): void {
    const { x, y } = this.pointFor(index) ?? new Point();
    // The offset counts from the translation at initialization, so a node shifted by -100
    // beforehand returns to its place with an offset of 100.
    this.moveTo(object, object.getTranslateX() + x, object.getTranslateY() + y);
  }
}

export class AnimMoveTo extends AnimByPoints {
  protected override InitEndState(object: Displayable, index: number): void {
    const { x, y } = this.pointFor(index) ?? new Point();
    this.moveTo(object, x, y);
  }
}

export class AnimScaleTo extends AnimByPoints {
  protected override InitEndState(object: Displayable, index: number): void {
    // The default factor is 1, which shows the node unscaled.
    const { x, y } = this.pointFor(index) ?? new Point(1, 1);
    this.Animator.addProp(Animator.TYPE_NUMBER, object, object.getScaleX, object.setScaleX, x);
    this.Animator.addProp(Animator.TYPE_NUMBER, object, object.getScaleY, object.setScaleY, y);
  }
}
