import { Rectangle } from '../plx/geom/rectangle.ts';
import { KeyMap } from '../providers/keys/keyMap.ts';
import type { DiagramLink } from './items/diagramLink.ts';
import type { DiagramNode } from './items/diagramNode.ts';
import type { DiagramPicture } from './items/picture.ts';
import { DiagramLayoutContext } from './layout/layoutContext.ts';
import type { LayoutPoint } from './layout/layoutItem.ts';
import { DiagramLayoutContextLink } from './layout/layoutLink.ts';
import { DiagramLayoutContextNode } from './layout/layoutNode.ts';
import { getLabelBox, getRouteBounds } from './layout/routes.ts';

const ORIGIN: LayoutPoint = { x: 0, y: 0 };

/** The way from the layout's coordinates to those in which something is drawn, so that the first item lies at the corner. */
function offsetOf(nodes: readonly DiagramLayoutContextNode[], links: readonly DiagramLayoutContextLink[]): LayoutPoint {
  let [x, y] = [Number.POSITIVE_INFINITY, Number.POSITIVE_INFINITY];
  const include = (at: LayoutPoint | undefined) => {
    if (!at) return;
    x = Math.min(x, at.x);
    y = Math.min(y, at.y);
  };
  for (const item of [...nodes, ...links]) {
    const [bounds, position] = [item.getLabelBounds(), item.getLabelPosition()];
    if (bounds && position) {
      include(getLabelBox(bounds, position, item.getLabelRotationAngle(), item.getLabelRotationPoint()));
    }
  }
  for (const node of nodes) include(node.getPosition());
  for (const link of links) include(getRouteBounds(link.getPoints()));
  return { x: Number.isFinite(x) ? -x : 0, y: Number.isFinite(y) ? -y : 0 };
}

/** Describes what is drawn to the application's layout function, and puts everything where that wants it. */
export class DiagramLayouter {
  readonly #picture: DiagramPicture;
  #context: DiagramLayoutContext | undefined;
  #offset = ORIGIN;
  #isApplied = false;
  /** Nodes that have come since the last layout, and nobody sees before the next one. */
  #unplaced: DiagramNode[] = [];

  constructor(picture: DiagramPicture) {
    this.#picture = picture;
  }

  get context(): DiagramLayoutContext | undefined {
    return this.#context;
  }

  /** From the layout's coordinates to those of the content. */
  get offset(): LayoutPoint {
    return this.#offset;
  }

  /** What the layout function gets: with the sizes of all nodes, except for containers that are open. */
  prepare(previous?: DiagramLayoutContext): DiagramLayoutContext {
    const placed = new KeyMap<unknown, true>();
    if (this.#context) this.#context.setDirtyContext(placed);
    else {
      const context = new DiagramLayoutContext();
      context.setDirtyContext(placed);
      this.#context = context;
      for (const node of this.#picture.roots) context.addNode(this.createNode(node, previous));
      for (const link of this.#picture.links.values()) this.addLink(link, previous);
    }
    this.drawNodes();
    return this.#context;
  }

  /** Draws the nodes that are not drawn, or have got content since then. */
  drawNodes(): void {
    for (const node of this.#allNodes()) this.#renderLeaf(node);
  }

  /** With those inside it, which the context then knows as well. */
  createNode(node: DiagramNode, previous?: DiagramLayoutContext, parent?: DiagramLayoutContextNode) {
    const record = new DiagramLayoutContextNode(node.getId());
    record.setData(node.getDataContext().itemData ?? node.getDataContext().data);
    record.setParentNode(parent);
    record.setContainerId(parent?.getId());
    record.LayoutContext = this.#context;
    const old = previous?.getNodeById(node.getId());
    if (old) record.copyFrom(old);
    this.#context?.addNodeToMap(record);
    this.describe(record, node, previous);
    return record;
  }

  /** Takes over whether a container is open, and what it holds. */
  describe(record: DiagramLayoutContextNode, node: DiagramNode, previous?: DiagramLayoutContext): void {
    record.setSelected(node.isSelected());
    record.setDisclosed(node.isDisclosed());
    record.SetContainerPaddingObj(node.isDisclosed() ? node.getContainerPadding() : undefined);
    const known = record.getChildNodes() ?? [];
    const recordOf = (child: DiagramNode) =>
      known.find((one) => one.getId() === child.getId()) ?? this.createNode(child, previous, record);
    record.setChildNodes(node.isDisclosed() ? node.children.map(recordOf) : undefined);
  }

  addLink(link: DiagramLink, previous?: DiagramLayoutContext): void {
    const context = this.#context;
    if (!context?.getNodeById(link.getStartId()) || !context.getNodeById(link.getEndId())) return;
    const record = new DiagramLayoutContextLink(link.getId());
    const { itemData, data } = link.getDataContext();
    record.setStartId(link.getStartId());
    record.setEndId(link.getEndId());
    record.setData(itemData ?? data);
    record.setLabelBounds(link.getLabelBounds());
    record.setStartConnectorOffset(link.getConnectorOffset('start'));
    record.setEndConnectorOffset(link.getConnectorOffset('end'));
    record.setLinkWidth(link.getWidth());
    record.setSelected(link.isSelected());
    record.setPromoted(link.isPromoted());
    record.LayoutContext = context;
    const old = previous?.getLinkById(link.getId());
    if (old) record.copyFrom(old);
    context.addLink(record);
  }

  /** Draws the containers that are open, from the inside out, and puts all nodes and links in their places. */
  apply(): void {
    const context = this.#context;
    if (!context) return;
    const roots = Array.from({ length: context.getNodeCount() }, (_, index) => context.getNodeByIndex(index));
    const nodes = roots.filter((node) => node !== undefined);
    for (const node of nodes) this.#renderContainer(node);
    const links = Array.from({ length: context.getLinkCount() }, (_, index) => context.getLinkByIndex(index));
    const known = links.filter((link) => link !== undefined);
    const old = this.#offset;
    this.#offset = offsetOf(
      nodes,
      known.filter((link) => link.getCoordinateSpace() === undefined),
    );
    this.#placeNodes(nodes, this.#offset, old.x !== this.#offset.x || old.y !== this.#offset.y);
    for (const link of known) this.#placeLink(link);
    for (const node of this.#unplaced.splice(0)) node.setVisible(true);
    this.#isApplied = true;
  }

  /** Around all that is drawn at the top. */
  getViewBounds(): Rectangle | undefined {
    const links = [...this.#picture.links.values()].filter((link) => link.groupId === undefined);
    let union: Rectangle | undefined;
    for (const item of [...this.#picture.roots, ...links]) {
      const box = item.getItemBounds();
      if (!box) continue;
      const placed = new Rectangle(box.x + item.getTranslateX(), box.y + item.getTranslateY(), box.w, box.h);
      union = union?.getUnion(placed) ?? placed;
    }
    return union;
  }

  *#allNodes(nodes: readonly DiagramNode[] = this.#picture.roots): Generator<DiagramNode> {
    for (const node of nodes) {
      yield node;
      yield* this.#allNodes(node.children);
    }
  }

  #renderLeaf(node: DiagramNode): void {
    const record = this.#context?.getNodeById(node.getId());
    if (!record || (record.IsRendered && !node.hasNewContent())) return;
    if (node.isDisclosed()) {
      record.setLabelBounds(node.measureLabel());
      return;
    }
    this.#render(record, node);
    if (!this.#isApplied || record.getPosition()) return;
    node.setVisible(false);
    this.#unplaced.push(node);
  }

  #render(record: DiagramLayoutContextNode, node: DiagramNode): void {
    node.render();
    record.setBounds(node.getLayoutBounds());
    record.setContentBounds(node.getContentBounds());
    record.setLabelBounds(node.getLabelBounds());
    record.IsRendered = true;
    // Its label is a new one, and has to be placed again.
    this.#context?.getDirtyContext().set(record.getId(), true);
  }

  /** Its size follows from the places of the nodes inside. */
  #renderContainer(record: DiagramLayoutContextNode): void {
    const node = this.#picture.nodes.get(record.getId());
    const children = record.getChildNodes();
    if (!node?.isDisclosed() || !children) return;
    for (const child of children) this.#renderContainer(child);
    const offset = offsetOf(children, []);
    const { x, y } = children[0]?.ContentOffset ?? ORIGIN;
    this.#placeNodes(children, offset, offset.x !== x || offset.y !== y);
    for (const child of children) child.ContentOffset = offset;
    const padding = record.getContainerPadding();
    if (padding) node.setContainerPadding(padding);
    this.#render(record, node);
    record.SetContainerPaddingObj(node.getContainerPadding());
  }

  /** Only those that the layout has placed, unless the corner from which all are counted has moved. */
  #placeNodes(records: readonly DiagramLayoutContextNode[], offset: LayoutPoint, areAllMoved: boolean): void {
    const placed = this.#context?.getDirtyContext();
    for (const record of records) {
      const node = this.#picture.nodes.get(record.getId());
      // A container is redrawn each time, and its label with it.
      if (!node || !(areAllMoved || node.isDisclosed() || placed?.has(record.getId()))) continue;
      const position = record.getPosition();
      if (position) node.setTranslate(position.x + offset.x, position.y + offset.y);
      node.placeLabel(record, position ?? ORIGIN);
    }
  }

  #placeLink(record: DiagramLayoutContextLink): void {
    const link = this.#picture.links.get(record.getId());
    if (!link) return;
    const { x, y } = this.#getLinkTranslation(link, record);
    link.setTranslate(x, y);
    const points = record.getPoints();
    if (!this.#context?.getDirtyContext().has(record.getId())) return;
    if (points) link.setPoints(points);
    link.placeLabel(record, ORIGIN);
  }

  /** From the space in which the layout has drawn the link to the one in which it stands. */
  #getLinkTranslation(link: DiagramLink, record: DiagramLayoutContextLink): LayoutPoint {
    const space = this.#picture.nodes.get(record.getCoordinateSpace());
    const group = this.#picture.nodes.get(link.groupId);
    const offset = space
      ? (record.LayoutContext?.getNodeById(space.getId())?.getChildNodes()?.[0]?.ContentOffset ?? ORIGIN)
      : this.#offset;
    const [from, to] = [placeOfContent(space), placeOfContent(group)];
    return { x: from.x - to.x + offset.x, y: from.y - to.y + offset.y };
  }
}

/** Where the content of a container begins, counted from that of the diagram. */
function placeOfContent(container: DiagramNode | undefined): LayoutPoint {
  let [x, y] = [0, 0];
  for (let node = container; node; node = node.parent) {
    const { left, top } = node.getContainerPadding();
    x += node.getTranslateX() + left;
    y += node.getTranslateY() + top;
  }
  return { x, y };
}
