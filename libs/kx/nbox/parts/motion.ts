import { Animator } from '../../plx/anim/animator.ts';
import { CustomAnimation } from '../../plx/anim/customAnimation.ts';
import type { DataAnimationHandler } from '../../plx/anim/dataAnimationHandler.ts';
import { Matrix } from '../../plx/geom/matrix.ts';
import { Point } from '../../plx/geom/point.ts';
import type { Displayable } from '../../plx/scene/displayable.ts';
import { SolidFill } from '../../plx/scene/solidFill.ts';
import type { NBoxView } from './view.ts';

/** In this order the steps of a change follow each other. */
export const Phase = { delete: 0, update: 1, insert: 2 } as const;
type Step = (typeof Phase)[keyof typeof Phase];

/** Leads the part to this place and size in the space around it. */
export function moveTo(part: Displayable, end: Matrix, handler: DataAnimationHandler, step: Step = Phase.update): void {
  const animation = new CustomAnimation(part.getCtx(), undefined, handler.getAnimDur());
  animation.getAnimator().addProp(Animator.TYPE_MATRIX, part, part.getMatrix, part.setMatrix, end);
  handler.add(animation, step);
}

/** Takes a part from a point of the stage to its own place. */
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

/** To where it is drawn, also where that is dim. */
export function fadeIn(part: Displayable, handler: DataAnimationHandler, step: Step = Phase.insert): void {
  const alpha = part.getAlpha();
  part.setAlpha(0);
  fade(part, alpha, handler, step);
}

export const fadeOut = (part: Displayable, handler: DataAnimationHandler, step: Step = Phase.delete): void =>
  fade(part, 0, handler, step);

/** Keeps a part of the old picture where it stood, until it has gone. */
export function keep(part: Displayable, handler: DataAnimationHandler): void {
  const { x, y } = part.localToStage(new Point(0, 0));
  handler.getDeleteContainer().addChild(part);
  part.setTranslate(x, y);
}

/** Takes a part of the old picture out of sight while it moves along with what it belonged to. */
export function fadeAway(part: Displayable, { x, y }: Point, handler: DataAnimationHandler): void {
  keep(part, handler);
  moveTo(part, part.getMatrix().translate(x, y), handler);
  fadeOut(part, handler, Phase.update);
}

/** Leads the colour of a shape or a text from that of the old one to its own. */
export function changeColor(view: NBoxView, part: Displayable, old: Displayable, handler: DataAnimationHandler): void {
  const [from, to] = [old.getFill(), part.getFill()];
  if (!(from instanceof SolidFill) || !(to instanceof SolidFill) || from.equals(to)) return;
  // Only plain colours have others between them.
  const resolve = (fill: SolidFill) => new SolidFill(view.resolveColor(fill.getColor()), fill.getAlpha());
  const animation = new CustomAnimation(part.getCtx(), undefined, handler.getAnimDur());
  part.setFill(resolve(from));
  animation.getAnimator().addProp(Animator.TYPE_FILL, part, part.getFill, part.setFill, resolve(to));
  animation.setOnEnd(() => part.setFill(to));
  handler.add(animation, Phase.update);
}

/** The transform that puts a box of this size over a square around a point. */
export const toSquare = (width: number, height: number, side: number, { x, y }: Point): Matrix =>
  new Matrix(side / width, 0, 0, side / height, x - side / 2, y - side / 2);
