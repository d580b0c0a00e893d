import { type LayoutBox, LayoutItem, type LayoutPoint } from './layoutItem.ts';

export interface ContainerPadding {
  readonly top: number;
  readonly right: number;
  readonly bottom: number;
  readonly left: number;
}

/**
 * A node to position. The positions of child nodes are relative to the content of their container. The size of an open
 * container results from its child nodes and its padding.
 */
export class DiagramLayoutContextNode extends LayoutItem {
  /** Offset by which the content of the surrounding container was moved, to start at the container's corner. */
  ContentOffset: LayoutPoint = { x: 0, y: 0 };
  /** False until the node is drawn and has a size. */
  IsRendered = false;
  #bounds: LayoutBox | undefined;
  #contentBounds: LayoutBox | undefined;
  #position: LayoutPoint | undefined;
  #isDisclosed = false;
  #containerId: unknown;
  #containerPadding: ContainerPadding | undefined;
  #parent: DiagramLayoutContextNode | undefined;
  #children: readonly DiagramLayoutContextNode[] | undefined;

  /** Returns the size of the node. For an open container, it's known only after its content has been positioned. */
  getBounds(): LayoutBox | undefined {
    return this.#bounds;
  }

  setBounds(bounds: LayoutBox | undefined): void {
    this.#bounds = bounds;
  }

  /** Excludes the label. */
  getContentBounds(): LayoutBox | undefined {
    return this.#contentBounds;
  }

  setContentBounds(bounds: LayoutBox | undefined): void {
    this.#contentBounds = bounds;
  }

  getPosition(): LayoutPoint | undefined {
    return this.#position;
  }

  /** Sets the position of the upper left corner. */
  setPosition(position: LayoutPoint | undefined): void {
    this.#position = position;
    this.markPlaced();
  }

  /** Whether the node is an open container. */
  isDisclosed(): boolean {
    return this.#isDisclosed;
  }

  setDisclosed(isDisclosed: boolean): void {
    this.#isDisclosed = isDisclosed;
  }

  getContainerId(): unknown {
    return this.#containerId;
  }

  setContainerId(id: unknown): void {
    this.#containerId = id;
  }

  getContainerPadding(): ContainerPadding | undefined {
    return this.#containerPadding;
  }

  setContainerPadding(top: number, right: number, bottom: number, left: number): void {
    this.SetContainerPaddingObj({ top, right, bottom, left });
    this.markPlaced();
  }

  SetContainerPaddingObj(padding: ContainerPadding | undefined): void {
    this.#containerPadding = padding;
  }

  getParentNode(): DiagramLayoutContextNode | undefined {
    return this.#parent;
  }

  setParentNode(parent: DiagramLayoutContextNode | undefined): void {
    this.#parent = parent;
  }

  /** Undefined unless the node is an open container. */
  getChildNodes(): readonly DiagramLayoutContextNode[] | undefined {
    return this.#children;
  }

  setChildNodes(children: readonly DiagramLayoutContextNode[] | undefined): void {
    this.#children = children;
  }

  /** Copies the position, so that a layout function can leave unchanged nodes where they are. */
  copyFrom(other: DiagramLayoutContextNode): void {
    this.#position = other.#position;
    this.copyLabel(other);
    if (this.#position) this.markPlaced();
  }

  /** Marks the drawing as outdated. */
  Reset(): void {
    this.IsRendered = false;
    this.#bounds = undefined;
    this.#contentBounds = undefined;
  }

  /** Marks the surrounding containers as outdated, since their size changes. */
  UpdateParentNodes(): void {
    for (let node = this.#parent; node; node = node.#parent) node.Reset();
  }
}
