/*
 * Adds a growing matrix to the inherited fade. The matrix that an object has when its end state is
 * registered is the destination. The start state replaces it with a smaller one, aligned within
 * the bounds, so the object can travel while it grows.
 */
import { Rectangle } from '../geom/rectangle.ts';
import type { Context } from '../scene/context.ts';
import type { Displayable } from '../scene/displayable.ts';
import { Animator } from './animator.ts';
import type { Animated } from './baseAnimation.ts';
import { type CompassPoint, getAlignCompassPoint } from './compass.ts';
import { AnimFadeIn } from './fades.ts';

/** Fades nodes in while they grow from a corner, an edge or the center of the bounds. */
export class AnimScaleFadeIn extends AnimFadeIn {
  readonly #bounds: Rectangle;
  readonly #from: CompassPoint;
  readonly #minScale: number;

  constructor(
    context: Context,
    objects: Animated,
    bounds: Rectangle,
    from: CompassPoint = 'NW',
    minScale = 0.5,
    duration?: number,
    delay?: number,
  ) {
    super(context, objects, duration, delay);
    this.#bounds = bounds;
    this.#from = from;
    this.#minScale = minScale;
  }

  protected override InitEndState(object: Displayable, index: number): void {
    super.InitEndState(object, index);
    this.Animator.addProp(Animator.TYPE_MATRIX, object, object.getMatrix, object.setMatrix, object.getMatrix());
  }

  protected override InitStartState(object: Displayable): void {
    super.InitStartState(object);
    this.KeepMatrix(object);
    // Relative to the current scale: with the default minScale, an object at scale 2 starts at 1.
    const [scaleX, scaleY] = [object.getScaleX() * this.#minScale, object.getScaleY() * this.#minScale];
    const { w, h } = object.getDimensions();
    // Aligns the shrunken size: a 20 by 10 box at half scale is 10 by 5, so 'SE' in bounds of 100
    // by 100 gives (90, 95).
    const { x, y } = getAlignCompassPoint(new Rectangle(0, 0, w * scaleX, h * scaleY), this.#bounds, this.#from);
    object.setTranslate(x, y);
    object.setScale(scaleX, scaleY);
  }
}
