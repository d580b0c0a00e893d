/*
 * Animates the scale of objects from almost nothing to the final size, on a curve that overshoots.
 * The end state is registered as a destination, while the start state changes the object itself.
 * Growing from the center needs a whole matrix, because the position changes with the scale.
 */
import { Matrix } from '../geom/matrix.ts';
import type { Context } from '../scene/context.ts';
import type { Displayable } from '../scene/displayable.ts';
import { Animator } from './animator.ts';
import { type Animated, BaseAnimation } from './baseAnimation.ts';
import { Easing } from './easing.ts';

const START_SCALE = 0.01;

/** Makes nodes grow from their origin or their center. For a moment, they are larger than their final size. */
export class AnimPopIn extends BaseAnimation {
  readonly #isFromCenter: boolean;

  constructor(context: Context, objects: Animated, isFromCenter = false, duration?: number, delay?: number) {
    super(context, objects, duration, delay);
    this.#isFromCenter = isFromCenter;
    // Set directly on the animator, because setEasing() of this class ignores its argument.
    this.Animator.setEasing((progress) => Easing.backOut(progress, 2.5));
  }

  /** Does nothing: this effect depends on its own curve. */
  override setEasing(): void {}

  protected override InitEndState(object: Displayable): void {
    if (this.#isFromCenter) {
      // The destination is the matrix at this moment, so this must run before InitStartState
      // shrinks the object.
      this.Animator.addProp(Animator.TYPE_MATRIX, object, object.getMatrix, object.setMatrix, object.getMatrix());
    } else {
      this.Animator.addProp(Animator.TYPE_NUMBER, object, object.getScaleX, object.setScaleX, 1);
      this.Animator.addProp(Animator.TYPE_NUMBER, object, object.getScaleY, object.setScaleY, 1);
    }
  }

  protected override InitStartState(object: Displayable): void {
    if (this.#isFromCenter) {
      this.KeepMatrix(object);
      const { x, y } = object.getDimensions().getCenter();
      // The center stays in place: for a 20 by 10 box at x = 30, that is (40, 5).
      object.setMatrix(new Matrix().scale(START_SCALE, START_SCALE, x, y).concat(object.getMatrix()));
    } else {
      object.setScale(START_SCALE, START_SCALE);
    }
    object.setVisible(true);
  }
}
