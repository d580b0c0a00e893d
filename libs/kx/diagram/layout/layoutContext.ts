import { KeyMap } from '../../providers/keys/keyMap.ts';
import type { DiagramChange } from '../../providers/older/otherDataSources.ts';
import type { PanZoomState } from '../diagramOptions.ts';
import type { LayoutBox } from './layoutItem.ts';
import type { DiagramLayoutContextLink } from './layoutLink.ts';
import type { ContainerPadding, DiagramLayoutContextNode } from './layoutNode.ts';

/** The data change that requires a new layout. */
export interface LayoutEventData {
  readonly type: 'add' | 'remove' | 'change';
  readonly data: DiagramChange;
}

/**
 * The nodes and links that a layout function has to position:
 *
 *     const layout = (context: DiagramLayoutContext) => {
 *       for (let index = 0; index < context.getNodeCount(); index++) {
 *         context.getNodeByIndex(index)?.setPosition({ x: 0, y: index * 50 });
 *       }
 *     };
 *
 * The function can return a promise. Items that it doesn't position stay where they are.
 */
export class DiagramLayoutContext {
  #nodes: DiagramLayoutContextNode[] = [];
  #links: DiagramLayoutContextLink[] = [];
  readonly #nodesById = new KeyMap<unknown, DiagramLayoutContextNode>();
  readonly #linksById = new KeyMap<unknown, DiagramLayoutContextLink>();
  #placed = new KeyMap<unknown, true>();
  #panZoomState: PanZoomState | undefined;
  #currentPanZoomState: PanZoomState | undefined;
  #eventData: LayoutEventData | undefined;
  #componentSize: LayoutBox = { x: 0, y: 0, w: 0, h: 0 };
  readonly #container: { readonly id: unknown; readonly padding: ContainerPadding | undefined } | undefined;

  /** If a container is given, the context describes only the content of that container. */
  constructor(container?: { readonly id: unknown; readonly padding: ContainerPadding | undefined }) {
    this.#container = container;
  }

  /** Number of top-level nodes. All others are child nodes of containers. */
  getNodeCount(): number {
    return this.#nodes.length;
  }

  getNodeByIndex(index: number): DiagramLayoutContextNode | undefined {
    return this.#nodes[index];
  }

  /** Also finds nodes in open containers. */
  getNodeById(id: unknown): DiagramLayoutContextNode | undefined {
    return this.#nodesById.get(id);
  }

  addNode(node: DiagramLayoutContextNode): void {
    this.#nodes.push(node);
    this.addNodeToMap(node);
  }

  addNodeToMap(node: DiagramLayoutContextNode): void {
    this.#nodesById.set(node.getId(), node);
  }

  removeNode(parent: DiagramLayoutContextNode | undefined, node: DiagramLayoutContextNode): void {
    for (const child of node.getChildNodes() ?? []) this.removeNode(node, child);
    if (parent) parent.setChildNodes(parent.getChildNodes()?.filter((child) => child !== node));
    else this.#nodes = this.#nodes.filter((other) => other !== node);
    this.#nodesById.delete(node.getId());
  }

  getLinkCount(): number {
    return this.#links.length;
  }

  getLinkByIndex(index: number): DiagramLayoutContextLink | undefined {
    return this.#links[index];
  }

  getLinkById(id: unknown): DiagramLayoutContextLink | undefined {
    return this.#linksById.get(id);
  }

  addLink(link: DiagramLayoutContextLink): void {
    this.#links.push(link);
    this.#linksById.set(link.getId(), link);
  }

  removeLink(link: DiagramLayoutContextLink): void {
    this.#links = this.#links.filter((other) => other !== link);
    this.#linksById.delete(link.getId());
  }

  /** Ids of all items that were positioned since the layout began. */
  getDirtyContext(): KeyMap<unknown, true> {
    return this.#placed;
  }

  setDirtyContext(placed: KeyMap<unknown, true>): void {
    this.#placed = placed;
  }

  getPanZoomState(): PanZoomState | undefined {
    return this.#panZoomState;
  }

  /** Sets the view to show after the layout. Zoom 0 shows the whole content. */
  setPanZoomState(state: PanZoomState | undefined): void {
    this.#panZoomState = state;
  }

  /** Returns the view before the layout. Undefined for the first picture. */
  getCurrentPanZoomState(): PanZoomState | undefined {
    return this.#currentPanZoomState;
  }

  setCurrentPanZoomState(state: PanZoomState | undefined): void {
    this.#currentPanZoomState = state;
  }

  /** Undefined unless the data has changed. */
  getEventData(): LayoutEventData | undefined {
    return this.#eventData;
  }

  setEventData(data: LayoutEventData | undefined): void {
    this.#eventData = data;
  }

  getComponentSize(): LayoutBox {
    return this.#componentSize;
  }

  setComponentSize(size: LayoutBox): void {
    this.#componentSize = size;
  }

  getContainerId(): unknown {
    return this.#container?.id;
  }

  getContainerPadding(): ContainerPadding | undefined {
    return this.#container?.padding;
  }
}
