import { DataAnimationHandler } from '../plx/anim/dataAnimationHandler.ts';
import type { Id } from '../plx/component/contract.ts';
import { Matrix } from '../plx/geom/matrix.ts';
import { Point } from '../plx/geom/point.ts';
import { Rectangle } from '../plx/geom/rectangle.ts';
import { ClipPath } from '../plx/scene/clipPath.ts';
import type { Container } from '../plx/scene/container.ts';
import type { Context } from '../plx/scene/context.ts';
import { KeyMap } from '../providers/keys/keyMap.ts';
import type { NBoxModel } from './model/nboxModel.ts';
import type { NBoxPicture } from './nboxRenderer.ts';
import type { NBoxCategoryNode } from './parts/categoryNode.ts';
import { fadeIn, fadeOut, keepInPlace, moveFrom, moveTo, Phase, toSquare } from './parts/motion.ts';
import type { NBoxNode } from './parts/nboxNode.ts';

/** Items that one render of an n-box has drawn, with their data. */
export class NBoxScene {
  /** Cells of all nodes that aren't hidden, by node id. */
  readonly #cells: KeyMap<Id, number>;
  readonly #bubbles: KeyMap<Id, NBoxCategoryNode>;

  constructor(
    readonly picture: NBoxPicture,
    readonly model: NBoxModel,
  ) {
    this.#cells = new KeyMap(
      model.nodes.flatMap((node) => {
        const cell = model.cellOf(node);
        return cell === undefined ? [] : [[node.id, cell] as const];
      }),
    );
    this.#bubbles = new KeyMap(
      picture.bubbles.flatMap((bubble) => model.getMembers(bubble.group).map(({ id }) => [id, bubble] as const)),
    );
  }

  getCellOf(id: Id): number | undefined {
    return this.#cells.get(id);
  }

  /** Returns the bubble that represents the node, if any. */
  getBubbleOf(id: Id): NBoxCategoryNode | undefined {
    return this.#bubbles.get(id);
  }

  hasSameGrid({ model: { rows, columns } }: NBoxScene): boolean {
    const name = (bands: typeof rows) => JSON.stringify(bands.map(({ id }) => id));
    return name(rows) === name(this.model.rows) && name(columns) === name(this.model.columns);
  }
}

/** Position to which a node returns after it was moved above the cells. */
interface OriginalPlacement {
  readonly node: NBoxNode;
  readonly parent: Container;
  readonly index: number;
  readonly matrix: Matrix;
}

const centerOf = (part: NBoxCategoryNode) => part.localToStage(new Point(0, 0));

/** Animates nodes to their new places: another cell, a group, or the overflow button of a full cell. */
export class NBoxDataAnimationHandler extends DataAnimationHandler {
  readonly #movedNodes: OriginalPlacement[] = [];

  constructor(
    context: Context,
    deleteContainer: Container,
    duration: number,
    private readonly old: NBoxScene,
    private readonly next: NBoxScene,
  ) {
    super(context, deleteContainer, duration);
  }

  animate(): void {
    const nodes = [...this.next.picture.nodes.values()];
    const endPoints = new Map(nodes.map((node) => [node, node.localToStage(new Point(0, 0))]));
    this.#animateCells();
    this.#animateNodes(endPoints);
    const [{ picture: old }, { picture: next }] = [this.old, this.next];
    if (!old.drawer && !next.drawer) this.constructAnimation(old.bubbles, next.bubbles);
    this.#animateDrawers();
  }

  /** Moves the nodes back into their cells. Call this when the animation has ended or was stopped. */
  restoreNodes(): void {
    // In reverse order, so that each node returns to its original index.
    for (let original = this.#movedNodes.pop(); original; original = this.#movedNodes.pop()) {
      original.parent.addChildAt(original.node, original.index);
      original.node.setMatrix(original.matrix);
    }
  }

  #animateCells(): void {
    const [{ cells: old }, { cells: next }] = [this.old.picture, this.next.picture];
    const isSame = this.old.hasSameGrid(this.next);
    for (const [index, cell] of next.entries()) {
      const oldCell = isSame ? old[index] : undefined;
      if (oldCell) cell.animateUpdate(this, oldCell);
      else fadeIn(cell, this);
    }
    if (isSame) return;
    for (const cell of old) {
      keepInPlace(cell, this);
      fadeOut(cell, this);
    }
  }

  /** Nodes in a drawer appear and disappear with it. */
  #animateNodes(endPoints: ReadonlyMap<NBoxNode, Point>): void {
    const [{ picture: old }, { picture: next }] = [this.old, this.next];
    const removed = new KeyMap<Id, NBoxNode>([...old.nodes.values()].map((node) => [node.getId(), node]));
    for (const node of next.nodes.values()) {
      const oldNode = removed.get(node.getId());
      removed.delete(node.getId());
      const end = endPoints.get(node);
      if (oldNode) node.animateColors(this, oldNode);
      if (oldNode && end && this.old.getCellOf(node.getId()) !== this.next.getCellOf(node.getId())) {
        this.#moveAboveCells(node, oldNode.localToStage(new Point(0, 0)), end);
        oldNode.setAlpha(0);
      } else if (oldNode) node.animateUpdate(this, oldNode);
      else if (!next.drawer) this.#insert(node, end);
    }
    if (!old.drawer) for (const node of removed.values()) this.#remove(node);
  }

  /** Moves a node above all cells. A node in a scroll pane stays in the pane. */
  #moveAboveCells(node: NBoxNode, start: Point, end: Point): void {
    const parent = node.getParent();
    if (node.getScroller() || !parent) {
      moveFrom(node, start, this);
      return;
    }
    this.#movedNodes.push({ node, parent, index: parent.getChildIndex(node), matrix: node.getMatrix() });
    this.next.picture.container.addChild(node);
    node.setTranslate(start.x, start.y);
    moveTo(node, new Matrix(1, 0, 0, 1, end.x, end.y), this);
  }

  #insert(node: NBoxNode, end: Point | undefined): void {
    const id = node.getId();
    const existedBefore = this.old.getCellOf(id) !== undefined;
    const bubble = this.old.getBubbleOf(id);
    if (bubble && end) {
      const { x, y } = centerOf(bubble);
      const { w, h } = node.getBox();
      this.#moveAboveCells(node, new Point(x - w / 2, y - h / 2), end);
    }
    fadeIn(node, this, existedBefore ? Phase.update : Phase.insert);
  }

  #remove(node: NBoxNode): void {
    const id = node.getId();
    const { w, h } = node.getBox();
    if (!this.#clipToPane(node)) return;
    keepInPlace(node, this);
    const cell = this.next.getCellOf(id);
    const bubble = this.next.getBubbleOf(id);
    const target = bubble
      ? centerOf(bubble)
      : cell !== undefined && cell !== this.old.getCellOf(id)
        ? this.#getCenterOfHiddenNodes(cell)
        : undefined;
    if (target) moveTo(node, new Matrix(1, 0, 0, 1, target.x - w / 2, target.y - h / 2), this);
    if (target && !bubble) {
      moveTo(node, new Matrix(0.01, 0, 0, 0.01, target.x, target.y), this, Phase.insert);
      fadeOut(node, this, Phase.insert);
    } else fadeOut(node, this, cell === undefined ? Phase.delete : Phase.update);
  }

  /** Returns the center of the part that represents the hidden nodes of a cell. */
  #getCenterOfHiddenNodes(index: number): Point | undefined {
    const { cells, overflows } = this.next.picture;
    const part = overflows.get(index) ?? cells[index];
    return part?.ConvertCoordSpaceRect(part.getBox(), this.getCtx().getStage()).getCenter();
  }

  /** Clips a node to the part that was visible in its scroll pane. Returns false if nothing was visible. */
  #clipToPane(node: NBoxNode): boolean {
    const pane = node.getScroller();
    if (!pane) return true;
    const paneBounds = new Rectangle(0, 0, pane.getWidth(), pane.getHeight());
    const stage = this.getCtx().getStage();
    const nodeBounds = node.ConvertCoordSpaceRect(node.getBox(), stage);
    const { x, y, w, h } = pane.ConvertCoordSpaceRect(paneBounds, stage);
    if (nodeBounds.y + nodeBounds.h <= y || nodeBounds.y >= y + h) return false;
    const clip = new ClipPath();
    clip.addRect(x - nodeBounds.x, y - nodeBounds.y, w, h);
    node.setClipPath(clip);
    return true;
  }

  /** A drawer opens out of its bubble, and closes into it. */
  #animateDrawers(): void {
    const [{ drawer: old }, { drawer: next, bubbles }] = [this.old.picture, this.next.picture];
    if (old && next) return;
    const drawer = next ?? old;
    const bubble = bubbles.find(({ group }) => group.id === drawer?.group.id);
    if (!drawer) return;
    if (!next) keepInPlace(drawer, this);
    const { w, h } = drawer.getBox();
    const square = bubble && w && h ? toSquare(w, h, bubble.getSideLength(), centerOf(bubble)) : undefined;
    const finalMatrix = drawer.getMatrix();
    if (next) {
      if (square) drawer.setMatrix(square);
      moveTo(drawer, finalMatrix, this);
      fadeIn(drawer, this, Phase.update);
    } else {
      if (square) moveTo(drawer, square, this);
      fadeOut(drawer, this, Phase.update);
    }
  }
}
