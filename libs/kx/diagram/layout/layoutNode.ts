import { type LayoutBox, LayoutItem, type LayoutPoint } from './layoutItem.ts';

export interface ContainerPadding {
  readonly top: number;
  readonly right: number;
  readonly bottom: number;
  readonly left: number;
}

/**
 * A node to be placed. An open container has child nodes, whose positions are counted from its own content: it is as large as they
 * are, with its padding around them.
 */
export class DiagramLayoutContextNode extends LayoutItem {
  /** How far the content of the container around it was moved, so that it begins at its corner. */
  ContentOffset: LayoutPoint = { x: 0, y: 0 };
  /** False until it has its size. */
  IsRendered = false;
  #bounds: LayoutBox | undefined;
  #contentBounds: LayoutBox | undefined;
  #position: LayoutPoint | undefined;
  #isDisclosed = false;
  #containerId: unknown;
  #containerPadding: ContainerPadding | undefined;
  #parent: DiagramLayoutContextNode | undefined;
  #children: readonly DiagramLayoutContextNode[] | undefined;

  /** The size of the node. Of an open container it is known only once its content is placed. */
  getBounds(): LayoutBox | undefined {
    return this.#bounds;
  }

  setBounds(bounds: LayoutBox | undefined): void {
    this.#bounds = bounds;
  }

  /** Without the label. */
  getContentBounds(): LayoutBox | undefined {
    return this.#contentBounds;
  }

  setContentBounds(bounds: LayoutBox | undefined): void {
    this.#contentBounds = bounds;
  }

  getPosition(): LayoutPoint | undefined {
    return this.#position;
  }

  /** Where its top left corner goes. */
  setPosition(position: LayoutPoint | undefined): void {
    this.#position = position;
    this.markPlaced();
  }

  /** Whether it is a container that is open. */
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

  /** Undefined unless it is an open container. */
  getChildNodes(): readonly DiagramLayoutContextNode[] | undefined {
    return this.#children;
  }

  setChildNodes(children: readonly DiagramLayoutContextNode[] | undefined): void {
    this.#children = children;
  }

  /** So that a layout function may leave what has not changed where it was. */
  copyFrom(other: DiagramLayoutContextNode): void {
    this.#position = other.#position;
    this.copyLabel(other);
    if (this.#position) this.markPlaced();
  }

  /** Its drawing is out of date. */
  Reset(): void {
    this.IsRendered = false;
    this.#bounds = undefined;
    this.#contentBounds = undefined;
  }

  /** The containers around it have another size now. */
  UpdateParentNodes(): void {
    for (let node = this.#parent; node; node = node.#parent) node.Reset();
  }
}
