import { Animator } from '../../plx/anim/animator.ts';
import { CustomAnimation } from '../../plx/anim/customAnimation.ts';
import type { DataAnimationHandler } from '../../plx/anim/dataAnimationHandler.ts';
import { Playable } from '../../plx/anim/playable.ts';
import type { Matrix } from '../../plx/geom/matrix.ts';
import type { Displayable } from '../../plx/scene/displayable.ts';

/** Phases of a change, in the order in which they are played. */
export const Phase = { delete: 0, update: 1, insert: 2 } as const;
export type Phase = (typeof Phase)[keyof typeof Phase];

/** Adds an animation of the item. Returns the animator, which takes the properties to animate. */
export function addEffect(
  item: Displayable,
  handler: DataAnimationHandler,
  phase: Phase,
  onEnd?: () => void,
): Animator {
  const animation = new CustomAnimation(item.getCtx(), undefined, handler.getAnimDur());
  Playable.appendOnEnd(animation, onEnd);
  handler.add(animation, phase);
  return animation.getAnimator();
}

/** Animates an item from a previous position to its current one. */
export function moveFrom(item: Displayable, start: Matrix | undefined, animator: Animator): void {
  const end = item.getMatrix();
  if (!start || start.equals(end)) return;
  item.setMatrix(start);
  animator.addProp(Animator.TYPE_MATRIX, item, item.getMatrix, item.setMatrix, end);
}

/** Fades in to the current opacity, which is lower if the item is dimmed. */
export function fadeIn(item: Displayable, handler: DataAnimationHandler, phase: Phase = Phase.insert): void {
  const alpha = item.getAlpha();
  item.setAlpha(0);
  addEffect(item, handler, phase).addProp(Animator.TYPE_NUMBER, item, item.getAlpha, item.setAlpha, alpha);
}

export function fadeOut(item: Displayable, handler: DataAnimationHandler, phase: Phase = Phase.delete): void {
  const animator = addEffect(item, handler, phase, () => item.removeFromParent());
  animator.addProp(Animator.TYPE_NUMBER, item, item.getAlpha, item.setAlpha, 0);
}
