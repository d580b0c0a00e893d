import type { DiagramLayoutContext, DiagramLayoutContextNode, LayoutBox } from 'kxs/kxdiagram';

const sizeOf = (node: DiagramLayoutContextNode): LayoutBox => node.getBounds() ?? { x: 0, y: 0, w: 0, h: 0 };

const nodesOf = (context: DiagramLayoutContext): readonly DiagramLayoutContextNode[] =>
  Array.from({ length: context.getNodeCount() }, (_, index) => context.getNodeByIndex(index)).filter(
    (node) => node !== undefined,
  );

/** Places the left edge and the vertical center of the label, in both reading directions. */
function placeLabel(node: DiagramLayoutContextNode, left: number, middle: number): void {
  const label = node.getLabelBounds();
  if (label) node.setLabelPosition({ x: left - label.x, y: middle - label.y - label.h / 2 });
}

const [INDENT, GAP, COLUMN] = [40, 10, 330];

/**
 * Lays out an organization chart as an indented outline, which is readable on a phone: team members are below their
 * manager. If there is enough space, the top-level teams are next to each other.
 */
export function layOutTree(context: DiagramLayoutContext, isRightToLeft: boolean): void {
  const reports = new Map<unknown, unknown[]>();
  for (let index = 0; index < context.getLinkCount(); index++) {
    const link = context.getLinkByIndex(index);
    reports.set(link?.getStartId(), [...(reports.get(link?.getStartId()) ?? []), link?.getEndId()]);
  }
  const mirror = (x: number, width = 0) => (isRightToLeft ? -x - width : x);
  const place = (node: DiagramLayoutContextNode, x: number, y: number): number => {
    const { w, h } = sizeOf(node);
    const left = mirror(x, w);
    node.setPosition({ x: left, y });
    placeLabel(node, isRightToLeft ? left + w - 12 - (node.getLabelBounds()?.w ?? 0) : left + 12, y + h / 2);
    return y + h + GAP;
  };
  const placeTeam = (id: unknown, x: number, y: number): number => {
    const node = context.getNodeById(id);
    let nextY = node ? place(node, x, y) : y;
    for (const report of reports.get(id) ?? []) nextY = placeTeam(report, x + INDENT, nextY);
    return nextY;
  };
  const [top] = nodesOf(context);
  if (!top) return;
  const size = context.getComponentSize();
  const teams = reports.get(top.getId()) ?? [];
  const columns = Math.max(1, Math.min(teams.length, Math.floor(size.w / COLUMN)));
  const start = place(top, 0, 0);
  const columnEnds = Array.from({ length: columns }, () => start);
  for (const [index, id] of teams.entries()) {
    const column = index % columns;
    columnEnds[column] = placeTeam(id, INDENT + column * COLUMN, columnEnds[column] ?? start);
  }
  drawElbows(context, isRightToLeft);
  // Initially shows the top of the chart. If the whole chart were to fit into the view, its text would be unreadable.
  if (context.getCurrentPanZoomState()) return;
  context.setPanZoomState({ zoom: 1, centerX: mirror(size.w / 2 - 20), centerY: size.h / 2 - 20 });
}

/** Draws lines down from each manager, and across to each team member. */
function drawElbows(context: DiagramLayoutContext, isRightToLeft: boolean): void {
  for (let index = 0; index < context.getLinkCount(); index++) {
    const link = context.getLinkByIndex(index);
    const [start, end] = [context.getNodeById(link?.getStartId()), context.getNodeById(link?.getEndId())];
    const [from, to] = [start?.getPosition(), end?.getPosition()];
    if (!start || !end || !from || !to) continue;
    const x = isRightToLeft ? to.x + sizeOf(end).w : to.x;
    const step = isRightToLeft ? INDENT / 2 : -INDENT / 2;
    const lineX = isRightToLeft ? from.x + sizeOf(start).w - step : from.x - step;
    const bottom = from.y + sizeOf(start).h;
    link?.setPoints(['M', lineX, bottom, 'V', bottom + GAP / 2, 'H', x + step, 'V', to.y + sizeOf(end).h / 2, 'H', x]);
  }
}

/** Puts the hubs on a circle, and the other nodes around their hub. The index of a node determines its hub. */
export function layOutNetwork(context: DiagramLayoutContext, hubs: number): void {
  const nodes = nodesOf(context);
  for (const [index, node] of nodes.entries()) {
    const hub = index % hubs;
    const rank = Math.floor(index / hubs);
    const ring = hub === 0 ? 0 : hub < 7 ? 330 : 640;
    const angle = hub < 7 ? (hub * Math.PI) / 3 : ((hub - 7) * 2 * Math.PI) / (hubs - 7);
    const spread = 20 * Math.sqrt(rank);
    const turn = rank * 2.4;
    const { w, h } = sizeOf(node);
    node.setPosition({
      x: ring * Math.cos(angle) + spread * Math.cos(turn) - w / 2,
      y: ring * Math.sin(angle) + spread * Math.sin(turn) - h / 2,
    });
  }
  drawStraight(context);
}

interface Size {
  readonly w: number;
  readonly h: number;
}

/** Draws straight lines between the centers of nodes. If sizes are given, the lines end at the edges of the nodes. */
function drawStraight(context: DiagramLayoutContext, sizes?: ReadonlyMap<unknown, Size>): void {
  const boxOf = (id: unknown) => {
    const node = context.getNodeById(id);
    const { w, h } = sizes?.get(id) ?? (node ? sizeOf(node) : { w: 0, h: 0 });
    let [x, y] = [w / 2, h / 2];
    // Positions in a container are relative to its content area.
    for (let ancestor = node; ancestor; ancestor = ancestor.getParentNode()) {
      const { left = 0, top = 0 } = ancestor.getParentNode()?.getContainerPadding() ?? {};
      x += (ancestor.getPosition()?.x ?? 0) + left;
      y += (ancestor.getPosition()?.y ?? 0) + top;
    }
    return { x, y, w, h };
  };
  for (let index = 0; index < context.getLinkCount(); index++) {
    const link = context.getLinkByIndex(index);
    const [start, end] = [boxOf(link?.getStartId()), boxOf(link?.getEndId())];
    const [dx, dy] = [end.x - start.x, end.y - start.y];
    const fractionInside = ({ w, h }: Size) =>
      sizes ? Math.min(w / 2 / Math.abs(dx || 0.1), h / 2 / Math.abs(dy || 0.1), 0.5) : 0;
    const [first, last] = [fractionInside(start), 1 - fractionInside(end)];
    link?.setPoints([start.x + dx * first, start.y + dy * first, start.x + dx * last, start.y + dy * last]);
  }
}

/** Stacks the nodes in each container, and puts the containers next to each other. */
export function layOutContainers(context: DiagramLayoutContext, columns: number, isRightToLeft: boolean): void {
  const sizes = new Map<unknown, Size>();
  const placeNodes = (
    nodes: readonly DiagramLayoutContextNode[],
    perRow: number,
    gap: number,
    isMirrored = false,
  ): Size => {
    let [x, y, rowHeight, width] = [0, 0, 0, 0];
    for (const [index, node] of nodes.entries()) {
      if (index > 0 && index % perRow === 0) [x, y, rowHeight] = [0, y + rowHeight + gap, 0];
      const children = node.getChildNodes();
      if (children) node.setContainerPadding(34, 16, 16, 16);
      const padding = children && node.getContainerPadding();
      const contentSize = children ? placeNodes(children, 1, 16) : sizeOf(node);
      const size = padding
        ? { w: contentSize.w + padding.left + padding.right, h: contentSize.h + padding.top + padding.bottom }
        : contentSize;
      sizes.set(node.getId(), size);
      const left = isMirrored ? -x - size.w : x;
      node.setPosition({ x: left, y });
      const labelWidth = node.getLabelBounds()?.w ?? 0;
      placeLabel(node, left + (size.w - labelWidth) / 2, y + (children ? 17 : size.h / 2));
      x += size.w + gap;
      width = Math.max(width, x - gap);
      rowHeight = Math.max(rowHeight, size.h);
    }
    return { w: width, h: y + rowHeight };
  };
  placeNodes(nodesOf(context), columns, 48, isRightToLeft);
  drawStraight(context, sizes);
}
