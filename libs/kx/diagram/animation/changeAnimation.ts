/*
 * Combines the animations of a diagram's items and of its overview into one playable. A single
 * handler collects the effects of both, so they have to be added before the animation is taken
 * from it. The container for removed items lives as long as the animation and is destroyed at its
 * end.
 */
import { Playable } from '../../plx/anim/playable.ts';
import { Container } from '../../plx/scene/container.ts';
import type { DiagramPicture } from '../items/picture.ts';
import type { DiagramOverview } from '../overview/diagramOverview.ts';
import { DiagramDataAnimationHandler } from './diagramDataAnimationHandler.ts';
import { animateOverview } from './overviewAnimation.ts';
import type { DiagramAnimationState } from './snapshot.ts';

interface ChangedDiagram {
  readonly diagram: Container;
  /** Contains the picture. */
  readonly content: Container;
  readonly picture: DiagramPicture;
  readonly overview: DiagramOverview | undefined;
  /** In seconds. */
  readonly duration: number;
}

/**
 * Animates from the previous state to the current picture. Removed items are shown on top of it until they have faded
 * out.
 */
export function createChangeAnimation(
  old: DiagramAnimationState,
  { diagram, content, picture, overview, duration }: ChangedDiagram,
): Playable {
  const removedItems = new Container(diagram.getCtx(), 'g', 'Delete Container');
  diagram.addChild(removedItems);
  // Removed items belong to the old view. With the new matrix they would jump when the diagram was
  // panned or zoomed.
  removedItems.setMatrix(old.matrix);
  const handler = new DiagramDataAnimationHandler(content, removedItems, duration, old, picture);
  handler.animate();
  if (overview && old.overview) animateOverview(overview, old.overview, handler);
  const animation = handler.getAnimation(true);
  Playable.appendOnEnd(animation, () => {
    removedItems.removeFromParent();
    removedItems.destroy();
  });
  return animation;
}
