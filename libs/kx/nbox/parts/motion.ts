import { Animator } from '../../plx/anim/animator.ts';
import { CustomAnimation } from '../../plx/anim/customAnimation.ts';
import type { DataAnimationHandler } from '../../plx/anim/dataAnimationHandler.ts';
import { AnimFadeIn, AnimFadeOut } from '../../plx/anim/fades.ts';
import { Point } from '../../plx/geom/point.ts';
import type { Displayable } from '../../plx/scene/displayable.ts';

const Phase = { delete: 0, update: 1, insert: 2 } as const;

/** Takes a part from where its counterpart stood to its own place. */
export function moveFrom(part: Displayable, start: Point, handler: DataAnimationHandler): void {
  const parent = part.getParent();
  const { x, y } = parent ? parent.stageToLocal(start) : start;
  const animation = new CustomAnimation(part.getCtx(), undefined, handler.getAnimDur());
  const animator = animation.getAnimator();
  const [endX, endY] = [part.getTranslateX(), part.getTranslateY()];
  part.setTranslate(x, y);
  animator.addProp(Animator.TYPE_NUMBER, part, part.getTranslateX, part.setTranslateX, endX);
  animator.addProp(Animator.TYPE_NUMBER, part, part.getTranslateY, part.setTranslateY, endY);
  handler.add(animation, Phase.update);
}

/** Leaves the picture where it stood. */
export function fadeOut(part: Displayable, handler: DataAnimationHandler): void {
  const { x, y } = part.localToStage(new Point(0, 0));
  handler.getDeleteContainer().addChild(part);
  part.setTranslate(x, y);
  handler.add(new AnimFadeOut(part.getCtx(), part, handler.getAnimDur()), Phase.delete);
}

export const fadeIn = (part: Displayable, handler: DataAnimationHandler): void =>
  handler.add(new AnimFadeIn(part.getCtx(), part, handler.getAnimDur()), Phase.insert);
