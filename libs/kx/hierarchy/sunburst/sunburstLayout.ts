export interface RadialNode<Self> {
  getSize(): number;
  getChildNodes(): readonly Self[];
  isDisclosed(): boolean;
  /** Thickness of its ring, in units. */
  __getRadius(): number;
  setLayoutParams(inner: number, outer: number, start: number, extent: number): void;
}

interface Order {
  readonly isSorted: boolean;
  readonly isRightToLeft: boolean;
}

/** Returns the number of units that the rings of a node and its descendants take. */
export function getTotalRadius<Node extends RadialNode<Node>>(node: Node): number {
  const childRadii = node.isDisclosed() ? node.getChildNodes().map((child) => getTotalRadius<Node>(child)) : [];
  return childRadii.reduce((largest, radius) => Math.max(largest, radius), 0) + node.__getRadius();
}

/** Divides the angle of each node among its children, in proportion to their size. */
export function layoutSunburst<Node extends RadialNode<Node>>(
  unit: number,
  node: Node,
  start: number,
  extent: number,
  order: Order,
  inner = 0,
): void {
  const outer = inner + node.__getRadius() * unit;
  node.setLayoutParams(inner, outer, start, extent);
  if (!node.isDisclosed()) return;
  const children = node.getChildNodes().filter((child) => child.getSize() > 0);
  if (order.isSorted) children.sort((one, other) => other.getSize() - one.getSize());
  if (order.isRightToLeft) children.reverse();
  const total = children.reduce((sum, child) => sum + child.getSize(), 0);
  let childStart = start;
  for (const child of children) {
    const share = (child.getSize() / total) * extent;
    layoutSunburst<Node>(unit, child, childStart, share, order, outer);
    childStart += share;
  }
}
