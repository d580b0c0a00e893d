/*
 * Puts a node back into the state recorded in its snapshot, then registers animators that carry it
 * to the state it already has, so the node must be final before the call. If its disclosure is
 * unchanged, its parts move and resize separately and its children are handed back to the handler
 * for comparison. If it has opened or closed, it is scaled as a whole while the old and new
 * drawings cross-fade.
 */
import { Animator } from '../../plx/anim/animator.ts';
import type { DataAnimationHandler } from '../../plx/anim/dataAnimationHandler.ts';
import { Matrix } from '../../plx/geom/matrix.ts';
import type { DiagramNode } from '../items/diagramNode.ts';
import { addEffect, fadeIn, fadeOut, moveFrom, Phase } from './motion.ts';
import type { NodeSnapshot } from './snapshot.ts';

/** Animates a node from its previous position and size. */
export function animateNode(node: DiagramNode, old: NodeSnapshot, handler: DataAnimationHandler): void {
  if (node.isDisclosed() !== old.isDisclosed) {
    growAndFade(node, old, handler);
    return;
  }
  const animator = addEffect(node, handler, Phase.update);
  moveFrom(node, old.matrix, animator);
  const label = node.getLabelNode();
  if (label) moveFrom(label, old.labelMatrix, animator);
  const [box, icon] = [node.getContainerBox(), node.getIcon()];
  if (box && old.boxSize && !old.boxSize.equals(box.getDimensions())) {
    // The end size has to be read before the setters below overwrite it with the old one.
    const { w, h } = box.getDimensions();
    box.setWidth(old.boxSize.w).setHeight(old.boxSize.h);
    animator.addProp(Animator.TYPE_NUMBER, box, box.getWidth, box.setWidth, w);
    animator.addProp(Animator.TYPE_NUMBER, box, box.getHeight, box.setHeight, h);
  }
  if (icon && old.iconBounds && !old.iconBounds.equals(icon.getCenterDimensions())) {
    const end = icon.getCenterDimensions();
    icon.setCenterDimensions(old.iconBounds);
    animator.addProp(Animator.TYPE_RECTANGLE, icon, icon.getCenterDimensions, icon.setCenterDimensions, end);
  }
  const fill = icon?.getFill();
  if (icon && fill && old.iconFill && !fill.equals(old.iconFill)) {
    icon.setFill(old.iconFill);
    animator.addProp(Animator.TYPE_FILL, icon, icon.getFill, icon.setFill, fill);
  }
  // Open now means open before as well, because a difference has returned above.
  if (node.isDisclosed()) handler.constructAnimation(old.children, node.children);
}

/** Scales a container that opens or closes from its old size to the new one, while the old drawing fades out. */
function growAndFade(node: DiagramNode, old: NodeSnapshot, handler: DataAnimationHandler): void {
  const [from, to] = [old.bounds, node.getContentBounds()];
  const animator = addEffect(node, handler, Phase.update);
  if (!from || !to || from.equals(to)) {
    moveFrom(node, old.matrix, animator);
    return;
  }
  const end = node.getMatrix();
  const startScale = from.w / to.w;
  // Centre of the old bounds. One scale, from the widths, serves both axes, so only the centre can
  // match. From 50 by 90 to 10 by 10 at the origin, the scale is 5 and the start offset is (25 -
  // 25, 45 - 25) = (0, 20).
  const [x, y] = [old.matrix.tx + from.w / 2, old.matrix.ty + from.h / 2];
  moveFrom(
    node,
    new Matrix(startScale, 0, 0, startScale, x - (to.w * startScale) / 2, y - (to.h * startScale) / 2),
    animator,
  );
  // Uses the update phase, not the default insert phase, so that the fade runs together with the
  // scaling.
  fadeIn(node, handler, Phase.update);
  const oldDrawing = old.item;
  const parent = node.getParent();
  // After a data change, the snapshot contains this same node, so there is no old drawing to fade out.
  if (oldDrawing === node || !parent) return;
  parent.addChildAt(oldDrawing, parent.getChildIndex(node));
  oldDrawing.setMatrix(old.matrix);
  const endScale = to.w / from.w;
  // Mirrors the start matrix: in the same example the old drawing shrinks by 0.2 to a height of
  // 18, so it is shifted by (10 - 18) / 2 = -4.
  const endMatrix = new Matrix(endScale, 0, 0, endScale, end.tx, end.ty + (to.h - from.h * endScale) / 2);
  animator.addProp(Animator.TYPE_MATRIX, oldDrawing, oldDrawing.getMatrix, oldDrawing.setMatrix, endMatrix);
  fadeOut(oldDrawing, handler, Phase.update);
}
