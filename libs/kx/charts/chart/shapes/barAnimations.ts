import { Animator } from '../../../plx/anim/animator.ts';
import { CustomAnimation } from '../../../plx/anim/customAnimation.ts';
import type { Playable } from '../../../plx/anim/playable.ts';
import type { Displayable } from '../../../plx/scene/displayable.ts';

/** A shape whose place is a list of numbers. */
export interface Movable extends Displayable {
  getAnimParams(): number[];
  setAnimParams(params: readonly number[]): void;
}

function move(shape: Movable, duration: number, to: readonly number[], alpha?: number): Playable {
  const animation = new CustomAnimation(shape.getCtx(), shape, duration);
  const animator = animation.getAnimator();
  animator.addProp(Animator.TYPE_NUMBER_ARRAY, shape, shape.getAnimParams, shape.setAnimParams, [...to]);
  if (alpha !== undefined) animator.addProp(Animator.TYPE_NUMBER, shape, shape.getAlpha, shape.setAlpha, alpha);
  return animation;
}

/** Lets a shape grow to what it is now. */
export function growFrom(shape: Movable, duration: number, from: readonly number[], isFading = false): Playable {
  const to = shape.getAnimParams();
  shape.setAnimParams(from);
  if (!isFading) return move(shape, duration, to);
  const alpha = shape.getAlpha();
  shape.setAlpha(0);
  return move(shape, duration, to, alpha);
}

export const shrinkTo = (shape: Movable, duration: number, to: readonly number[]): Playable =>
  move(shape, duration, to, 0);
