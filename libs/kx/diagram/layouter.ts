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

/**
 * Returns the offset from the layout's coordinates to those of the drawing, which begins at its leftmost and topmost
 * items.
 */
function offsetOf(nodes: readonly DiagramLayoutContextNode[], links: readonly DiagramLayoutContextLink[]): LayoutPoint {
  let [x, y] = [Number.POSITIVE_INFINITY, Number.POSITIVE_INFINITY];
  const include = (point: LayoutPoint | undefined) => {
    if (!point) return;
    x = Math.min(x, point.x);
    y = Math.min(y, point.y);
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

/** Describes the picture to the application's layout function, and applies the resulting positions. */
export class DiagramLayouter {
  readonly #picture: DiagramPicture;
  #context: DiagramLayoutContext | undefined;
  #offset = ORIGIN;
  #isApplied = false;
  /** Nodes that were added since the last layout. They're hidden until the next layout positions them. */
  #unplaced: DiagramNode[] = [];

  constructor(picture: DiagramPicture) {
    this.#picture = picture;
  }

  get context(): DiagramLayoutContext | undefined {
    return this.#context;
  }

  /** Offset from the layout's coordinates to those of the content. */
  get offset(): LayoutPoint {
    return this.#offset;
  }

  /** Returns the context for the layout function. It contains the sizes of all nodes except for open containers. */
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

  /** Draws nodes that aren't drawn yet, and those whose content has arrived since they were drawn. */
  drawNodes(): void {
    for (const node of this.#allNodes()) this.#renderLeaf(node);
  }

  /** Creates the layout records of a node and its child nodes, and adds them to the context. */
  createNode(node: DiagramNode, previous?: DiagramLayoutContext, parent?: DiagramLayoutContextNode) {
    const record = new DiagramLayoutContextNode(node.getId());
    record.setData(node.getDataContext().itemData ?? node.getDataContext().data);
    record.setParentNode(parent);
    record.setContainerId(parent?.getId());
    record.LayoutContext = this.#context;
    const old = previous?.getNodeById(node.getId());
    if (old) record.copyFrom(old);
    this.#context?.addNodeToMap(record);
    this.updateRecord(record, node, previous);
    return record;
  }

  /** Updates the state and the child nodes of a record. */
  updateRecord(record: DiagramLayoutContextNode, node: DiagramNode, previous?: DiagramLayoutContext): void {
    record.setSelected(node.isSelected());
    record.setDisclosed(node.isDisclosed());
    record.SetContainerPaddingObj(node.isDisclosed() ? node.getContainerPadding() : undefined);
    const childRecords = record.getChildNodes() ?? [];
    const recordOf = (child: DiagramNode) =>
      childRecords.find((one) => one.getId() === child.getId()) ?? this.createNode(child, previous, record);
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

  /** Draws open containers from the inside out, and moves all nodes and links to their positions. */
  apply(): void {
    const context = this.#context;
    if (!context) return;
    const roots = Array.from({ length: context.getNodeCount() }, (_, index) => context.getNodeByIndex(index));
    const nodes = roots.filter((node) => node !== undefined);
    for (const node of nodes) this.#renderContainer(node);
    const links = Array.from({ length: context.getLinkCount() }, (_, index) => context.getLinkByIndex(index));
    const definedLinks = links.filter((link) => link !== undefined);
    const oldOffset = this.#offset;
    this.#offset = offsetOf(
      nodes,
      definedLinks.filter((link) => link.getCoordinateSpace() === undefined),
    );
    this.#placeNodes(nodes, this.#offset, oldOffset.x !== this.#offset.x || oldOffset.y !== this.#offset.y);
    for (const link of definedLinks) this.#placeLink(link);
    for (const node of this.#unplaced.splice(0)) node.setVisible(true);
    this.#isApplied = true;
  }

  /** Returns the bounds of all top-level nodes and links. */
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
    // The label was recreated, and has to be positioned again.
    this.#context?.getDirtyContext().set(record.getId(), true);
  }

  /** The size of a container depends on the positions of its child nodes. */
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

  /** Moves only nodes that the layout has positioned, unless the common offset has changed. */
  #placeNodes(records: readonly DiagramLayoutContextNode[], offset: LayoutPoint, areAllMoved: boolean): void {
    const placed = this.#context?.getDirtyContext();
    for (const record of records) {
      const node = this.#picture.nodes.get(record.getId());
      // An open container is redrawn each time, so its label has to be placed again.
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

  /** Returns the offset from the coordinates of the layout to those of the pane that contains the link. */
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

/** Returns the position of a container's content, relative to the content of the diagram. */
function placeOfContent(container: DiagramNode | undefined): LayoutPoint {
  let [x, y] = [0, 0];
  for (let node = container; node; node = node.parent) {
    const { left, top } = node.getContainerPadding();
    x += node.getTranslateX() + left;
    y += node.getTranslateY() + top;
  }
  return { x, y };
}
