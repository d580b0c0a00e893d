/*
 * Moves links from a snapshot to their current route, position, label position and stroke. Each
 * property is first set back to its old value and then animated to the value that was read before.
 * When several links become one, the first snapshot drives the link itself, and each other one
 * gets a temporary copy.
 */
import { Animator } from '../../plx/anim/animator.ts';
import type { DataAnimationHandler } from '../../plx/anim/dataAnimationHandler.ts';
import { Matrix } from '../../plx/geom/matrix.ts';
import type { PathCommands } from '../../plx/geom/pathCommands.ts';
import type { Displayable } from '../../plx/scene/displayable.ts';
import { DiagramLink } from '../items/diagramLink.ts';
import { toCommands, toCoordinates } from '../layout/routes.ts';
import { animateDrawnLink } from './drawnLinkAnimation.ts';
import { addEffect, moveFrom, Phase } from './motion.ts';
import { getPosition, type LinkSnapshot } from './snapshot.ts';

const isSame = (one: PathCommands, other: PathCommands) =>
  one.length === other.length && one.every((value, index) => value === other[index]);

function moveRoute(link: DiagramLink, from: PathCommands, to: PathCommands, animator: Animator): void {
  if (isSame(from, to)) return;
  const setPoints = (points: PathCommands) => link.setPoints(points);
  // Routes are either path commands, which start with a letter, or plain coordinates. Both ends
  // need the same form, and the new route decides which.
  if (typeof to[0] === 'string') {
    const start = toCommands(from);
    link.setPoints(start);
    animator.addProp(Animator.TYPE_PATH, link, () => start, setPoints, to);
    return;
  }
  const [start, end] = [toCoordinates(from), toCoordinates(to)];
  link.setPoints(start);
  animator.addProp(Animator.TYPE_POLYLINE, link, () => start, setPoints, end);
}

/**
 * Animates a link from the state in `old`, which can be that of another link. With `isTemporary`, the link is removed
 * afterwards.
 */
export function animateLink(
  link: DiagramLink,
  old: LinkSnapshot,
  handler: DataAnimationHandler,
  content: Displayable,
  isTemporary = false,
): void {
  const animator = addEffect(link, handler, Phase.update, isTemporary ? () => link.removeFromParent() : undefined);
  const [points, parent] = [link.getPoints(), link.getParent()];
  // The old link may have been in another container.
  const parentPosition = parent ? getPosition(parent, content) : { x: 0, y: 0 };
  // Converts the old position to the coordinates of the current parent. An old position of 50, 20
  // in a parent at 30, 20 gives a translation by 20, 0.
  const start = new Matrix(1, 0, 0, 1, old.position.x - parentPosition.x, old.position.y - parentPosition.y);
  const isDrawnByApplication = link.getCustomElements().length > 0;
  // Without this check, a link drawn by the application would fade in again although nothing about
  // it has changed.
  const isChanged = !isSame(old.points ?? [], points ?? []) || !start.equals(link.getMatrix());
  if (!isDrawnByApplication && points && old.points) moveRoute(link, old.points, points, animator);
  else if (isDrawnByApplication && isChanged) animateDrawnLink(link, old.drawnPath, animator, handler);
  moveFrom(link, start, animator);
  const label = link.getLabelNode();
  if (label) moveFrom(label, old.labelMatrix, animator);
  const stroke = link.getStroke();
  if (!stroke || !old.stroke || stroke.equals(old.stroke)) return;
  // Set after the new stroke was read, since that is where the animation has to end.
  link.setStroke(old.stroke);
  animator.addProp(Animator.TYPE_STROKE, link, link.getStroke, link.setStroke, stroke);
}

/** Animates several links that merge into one. */
export function animateCollapse(
  link: DiagramLink,
  old: readonly LinkSnapshot[],
  handler: DataAnimationHandler,
  content: Displayable,
): void {
  const [first, ...others] = old;
  if (first) animateLink(link, first, handler, content);
  const [points, parent] = [link.getPoints(), link.getParent()];
  for (const [index, other] of others.entries()) {
    // Copies need ids of their own. Three old links that merge into link A give the copies
    // _fakeLink1A and _fakeLink2A.
    const copy = new DiagramLink(
      link.getView(),
      { ...link.getData(), id: `_fakeLink${index + 1}${link.getId()}` },
      true,
    );
    parent?.addChild(copy);
    if (points) copy.setPoints(points);
    copy.setMatrix(link.getMatrix());
    animateLink(copy, other, handler, content, true);
  }
}
