import { Rectangle } from '../../plx/geom/rectangle.ts';

/** Functions of a node that a layout needs. */
export interface LaidOutNode<Self> {
  getSize(): number;
  getDepth(): number;
  getChildNodes(): readonly Self[];
  /** Returns the area for the children. Undefined if the node has no extent. */
  setLayoutParams(x: number, y: number, width: number, height: number): Rectangle | undefined;
}

export interface LaidOutTree {
  readonly groupGaps: string | undefined;
  readonly isSorted: boolean;
  readonly isRightToLeft: boolean;
  readonly maxDepth: number;
}

const GAP = 2;

export function getGapSize({ groupGaps, maxDepth }: LaidOutTree, depth: number): number {
  if (groupGaps === 'outer') return depth === 1 && maxDepth >= 2 ? GAP : 0;
  return groupGaps === 'all' && depth < maxDepth ? GAP : 0;
}

const positive = (size: number) => Math.max(0, size);
const sumOf = <Node extends LaidOutNode<Node>>(nodes: readonly Node[]) =>
  nodes.reduce((sum, node) => sum + positive(node.getSize()), 0);

/** Gives each node a rectangle whose area is proportional to its size. */
export abstract class TreemapLayoutBase<Node extends LaidOutNode<Node>> {
  constructor(protected readonly tree: LaidOutTree) {}

  /** If the root isn't shown, its children share the whole rectangle. */
  layout(root: Node, area: Rectangle, isRootShown: boolean): void {
    this.LayoutNode(root, area, !isRootShown);
  }

  protected abstract LayoutNode(node: Node, area: Rectangle, isSkipped: boolean): void;

  /**
   * Returns the area for the children. Rounds edges instead of widths, so that neighbors have no gaps and don't
   * overlap.
   */
  protected setNodeBounds(node: Node, area: Rectangle, isSkipped: boolean): Rectangle {
    if (isSkipped && node.getChildNodes().length > 0) return area;
    const gap = getGapSize(this.tree, node.getDepth());
    const [left, top] = [Math.round(area.x + gap), Math.round(area.y + gap)];
    const [right, bottom] = [Math.round(area.x + area.w - gap), Math.round(area.y + area.h - gap)];
    return node.setLayoutParams(left, top, right - left, bottom - top) ?? area;
  }
}

/** Cuts the area into slices side by side, and each slice in the other direction. */
export class SliceAndDiceLayout<Node extends LaidOutNode<Node>> extends TreemapLayoutBase<Node> {
  constructor(
    tree: LaidOutTree,
    private readonly isHorizontal: boolean,
  ) {
    super(tree);
  }

  protected override LayoutNode(node: Node, area: Rectangle, isSkipped: boolean): void {
    this.#slice(node, area, isSkipped, this.isHorizontal);
  }

  #slice(node: Node, area: Rectangle, isSkipped: boolean, isHorizontal: boolean): void {
    const space = this.setNodeBounds(node, area, isSkipped);
    const children = [...node.getChildNodes()];
    const total = sumOf(children);
    if (this.tree.isSorted) children.sort((one, other) => other.getSize() - one.getSize());
    if (isHorizontal && this.tree.isRightToLeft) children.reverse();
    let { x, y } = space;
    for (const child of children) {
      const share = positive(child.getSize()) / total;
      if (!(share > 0)) continue;
      const [w, h] = isHorizontal ? [space.w * share, space.h] : [space.w, space.h * share];
      this.#slice(child, new Rectangle(x, y, w, h), false, !isHorizontal);
      if (isHorizontal) x += w;
      else y += h;
    }
  }
}

/** Packs the children into rows, so that their rectangles are close to squares. */
export class SquarifiedLayout<Node extends LaidOutNode<Node>> extends TreemapLayoutBase<Node> {
  protected override LayoutNode(node: Node, area: Rectangle, isSkipped: boolean): void {
    let space = this.setNodeBounds(node, area, isSkipped);
    const children = node.getChildNodes();
    const total = sumOf(children);
    if (total === 0) return;
    const scale = (space.w * space.h) / total;
    // If several nodes have the same size, the last one comes first.
    const sortedChildren = children
      .filter((child) => child.getSize() * scale > 0)
      .reverse()
      .sort((one, other) => other.getSize() - one.getSize());
    let row: Node[] = [];
    let [sum, worstRatio] = [0, Number.POSITIVE_INFINITY];
    for (const child of sortedChildren) {
      const size = child.getSize() * scale;
      const side = Math.min(space.w, space.h);
      const largest = (row[0]?.getSize() ?? child.getSize()) * scale;
      const ratio = getWorstRatio(side, sum + size, largest, size);
      if (ratio > worstRatio) {
        space = this.#layoutRow(row, sum, scale, space);
        row = [];
        sum = 0;
      }
      // A row always accepts its first child, however narrow that is.
      worstRatio = row.length === 0 ? getWorstRatio(Math.min(space.w, space.h), size, size, size) : ratio;
      row.push(child);
      sum += size;
    }
    this.#layoutRow(row, sum, scale, space);
  }

  /** Places a row at the left of a wide area, or otherwise at the top. Returns the remaining area. */
  #layoutRow(row: readonly Node[], sum: number, scale: number, space: Rectangle): Rectangle {
    const isAlongTop = space.w <= space.h;
    const side = isAlongTop ? space.w : space.h;
    const thickness = side === 0 ? 0 : sum / side;
    let { x, y } = space;
    for (const child of row) {
      const length = thickness === 0 ? 0 : (child.getSize() * scale) / thickness;
      const [w, h] = isAlongTop ? [length, thickness] : [thickness, length];
      this.LayoutNode(child, new Rectangle(x, y, w, h), false);
      if (isAlongTop) x += length;
      else y += length;
    }
    return isAlongTop
      ? new Rectangle(space.x, space.y + thickness, space.w, space.h - thickness)
      : new Rectangle(space.x + thickness, space.y, space.w - thickness, space.h);
  }
}

/** Returns how far the narrowest rectangle of a row is from a square. */
const getWorstRatio = (side: number, sum: number, largest: number, smallest: number): number =>
  Math.max((side * side * largest) / (sum * sum), (sum * sum) / (side * side * smallest));
