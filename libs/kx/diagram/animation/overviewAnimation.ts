import type { DataAnimationHandler } from '../../plx/anim/dataAnimationHandler.ts';
import type { Id } from '../../plx/component/contract.ts';
import type { Matrix } from '../../plx/geom/matrix.ts';
import { KeyMap } from '../../providers/keys/keyMap.ts';
import type { DiagramOverview } from '../overview/diagramOverview.ts';
import { addEffect, fadeIn, moveFrom, Phase } from './motion.ts';

/** Positions in an overview before a change. */
export class OverviewSnapshot {
  readonly matrix: Matrix;
  readonly shapeMatrices = new KeyMap<Id, Matrix>();

  constructor({ content, shapes }: DiagramOverview) {
    this.matrix = content.getMatrix();
    for (const [id, shape] of shapes.entries()) this.shapeMatrices.set(id, shape.getMatrix());
  }
}

/** Animates the overview together with the diagram. */
export function animateOverview(overview: DiagramOverview, old: OverviewSnapshot, handler: DataAnimationHandler): void {
  const { content, shapes } = overview;
  // The frame around the visible area depends on the final position of the content.
  const animator = addEffect(overview, handler, Phase.update, () => overview.updateViewport());
  moveFrom(content, old.matrix, animator);
  for (const [id, shape] of shapes.entries()) {
    const oldMatrix = old.shapeMatrices.get(id);
    if (oldMatrix) moveFrom(shape, oldMatrix, animator);
    else fadeIn(shape, handler);
  }
}
