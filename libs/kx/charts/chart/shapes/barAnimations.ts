/*
 * Animates shapes whose position is a plain list of numbers. Entrances put the shape at its
 * starting position at once and then animate it back to where it was, while `shrinkTo` starts from
 * the current state. The animator reads and writes positions through the shape's own
 * `getAnimParams` and `setAnimParams`, so both must use the same order of numbers.
 */
import { Animator } from '../../../plx/anim/animator.ts';
import { CustomAnimation } from '../../../plx/anim/customAnimation.ts';
import type { Displayable } from '../../../plx/scene/displayable.ts';

/** A shape whose position is a list of numbers. */
export interface Movable extends Displayable {
  getAnimParams(): number[];
  setAnimParams(params: readonly number[]): void;
}

function move(shape: Movable, duration: number, to: readonly number[], alpha?: number): CustomAnimation {
  const animation = new CustomAnimation(shape.getCtx(), shape, duration);
  const animator = animation.getAnimator();
  animator.addProp(Animator.TYPE_NUMBER_ARRAY, shape, shape.getAnimParams, shape.setAnimParams, [...to]);
  // Compares with undefined because 0 is a real target, which `shrinkTo` uses to fade out.
  if (alpha !== undefined) animator.addProp(Animator.TYPE_NUMBER, shape, shape.getAlpha, shape.setAlpha, alpha);
  return animation;
}

/** Moves a shape from another position to its current one. */
export function moveFrom(shape: Movable, duration: number, from: readonly number[]): CustomAnimation {
  // Must be read before the next line overwrites the position.
  const to = shape.getAnimParams();
  shape.setAnimParams(from);
  return move(shape, duration, to);
}

/** Like `moveFrom`, but also fades the shape in. */
export function growFrom(shape: Movable, duration: number, from: readonly number[]): CustomAnimation {
  const [to, alpha] = [shape.getAnimParams(), shape.getAlpha()];
  shape.setAnimParams(from);
  shape.setAlpha(0);
  return move(shape, duration, to, alpha);
}

export const shrinkTo = (shape: Movable, duration: number, to: readonly number[]): CustomAnimation =>
  move(shape, duration, to, 0);
