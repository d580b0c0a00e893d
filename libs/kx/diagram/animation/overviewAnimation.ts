import type { DataAnimationHandler } from '../../plx/anim/dataAnimationHandler.ts';
import type { Id } from '../../plx/component/contract.ts';
import type { Matrix } from '../../plx/geom/matrix.ts';
import { KeyMap } from '../../providers/keys/keyMap.ts';
import type { DiagramOverview } from '../overview/diagramOverview.ts';
import { addEffect, fadeIn, moveFrom, Phase } from './motion.ts';

/** Where everything was in an overview. */
export class OverviewSnapshot {
  readonly matrix: Matrix;
  readonly places = new KeyMap<Id, Matrix>();

  constructor({ content, shapes }: DiagramOverview) {
    this.matrix = content.getMatrix();
    for (const [id, shape] of shapes.entries()) this.places.set(id, shape.getMatrix());
  }
}

/** The small picture changes along with the large one. */
export function animateOverview(overview: DiagramOverview, old: OverviewSnapshot, handler: DataAnimationHandler): void {
  const { content, shapes } = overview;
  // What is in sight is marked by where the content is.
  const animator = addEffect(overview, handler, Phase.update, () => overview.updateViewport());
  moveFrom(content, old.matrix, animator);
  for (const [id, shape] of shapes.entries()) {
    const place = old.places.get(id);
    if (place) moveFrom(shape, place, animator);
    else fadeIn(shape, handler);
  }
}
