import { Animator } from '../../plx/anim/animator.ts';
import { CustomAnimation } from '../../plx/anim/customAnimation.ts';
import type { DataAnimationHandler } from '../../plx/anim/dataAnimationHandler.ts';
import { Matrix } from '../../plx/geom/matrix.ts';
import { Point } from '../../plx/geom/point.ts';
import type { Displayable } from '../../plx/scene/displayable.ts';
import { SolidFill } from '../../plx/scene/solidFill.ts';
import type { NBoxView } from './view.ts';

/** Order in which the steps of a change are played. */
export const Phase = { delete: 0, update: 1, insert: 2 } as const;
type Step = (typeof Phase)[keyof typeof Phase];

/** Animates a part to this position and size, in the coordinates of its parent. */
export function moveTo(part: Displayable, end: Matrix, handler: DataAnimationHandler, step: Step = Phase.update): void {
  const animation = new CustomAnimation(part.getCtx(), undefined, handler.getAnimDur());
  animation.getAnimator().addProp(Animator.TYPE_MATRIX, part, part.getMatrix, part.setMatrix, end);
  handler.add(animation, step);
}

/** Animates a part from a point of the stage to its current position. */
export function moveFrom(part: Displayable, start: Point, handler: DataAnimationHandler): void {
  const { x, y } = part.getParent()?.stageToLocal(start) ?? start;
  const end = part.getMatrix();
  part.setTranslate(x, y);
  moveTo(part, end, handler);
}

function fade(part: Displayable, alpha: number, handler: DataAnimationHandler, step: Step): void {
  const animation = new CustomAnimation(part.getCtx(), undefined, handler.getAnimDur());
  animation.getAnimator().addProp(Animator.TYPE_NUMBER, part, part.getAlpha, part.setAlpha, alpha);
  handler.add(animation, step);
}

/** Fades in to the current opacity, which is lower if the part is dimmed. */
export function fadeIn(part: Displayable, handler: DataAnimationHandler, step: Step = Phase.insert): void {
  const alpha = part.getAlpha();
  part.setAlpha(0);
  fade(part, alpha, handler, step);
}

export const fadeOut = (part: Displayable, handler: DataAnimationHandler, step: Step = Phase.delete): void =>
  fade(part, 0, handler, step);

/** Keeps a part of the old picture at its position until it has faded out. */
export function keepInPlace(part: Displayable, handler: DataAnimationHandler): void {
  const { x, y } = part.localToStage(new Point(0, 0));
  handler.getDeleteContainer().addChild(part);
  part.setTranslate(x, y);
}

/** Fades out a part of the old picture while it moves along with its former parent. */
export function fadeOutWithParent(part: Displayable, { x, y }: Point, handler: DataAnimationHandler): void {
  keepInPlace(part, handler);
  moveTo(part, part.getMatrix().translate(x, y), handler);
  fadeOut(part, handler, Phase.update);
}

/** Animates the color of a shape or text from that of the old one. */
export function changeColor(view: NBoxView, part: Displayable, old: Displayable, handler: DataAnimationHandler): void {
  const [from, to] = [old.getFill(), part.getFill()];
  if (!(from instanceof SolidFill) || !(to instanceof SolidFill) || from.equals(to)) return;
  // Colors must be resolved, or they can't be interpolated.
  const resolve = (fill: SolidFill) => new SolidFill(view.resolveColor(fill.getColor()), fill.getAlpha());
  const animation = new CustomAnimation(part.getCtx(), undefined, handler.getAnimDur());
  part.setFill(resolve(from));
  animation.getAnimator().addProp(Animator.TYPE_FILL, part, part.getFill, part.setFill, resolve(to));
  animation.setOnEnd(() => part.setFill(to));
  handler.add(animation, Phase.update);
}

/** Returns the transform that fits a box of this size into a square around a point. */
export const toSquare = (width: number, height: number, side: number, { x, y }: Point): Matrix =>
  new Matrix(side / width, 0, 0, side / height, x - side / 2, y - side / 2);
