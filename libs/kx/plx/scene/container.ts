import type { Id } from '../component/contract.ts';
import { Rectangle } from '../geom/rectangle.ts';
import { Agent } from '../util/agent.ts';
import type { Context } from './context.ts';
import { Displayable } from './displayable.ts';
import { DisplayableUtils } from './displayableUtils.ts';
import { setOwner } from './owners.ts';
import { SolidFill } from './solidFill.ts';
import { createElement, transferAttributes } from './svgElements.ts';

/** What concerns the children of a shape as well, and thus lies on the group around them. */
const TRANSFERABLE = ['transform', 'opacity', 'visibility', 'pointer-events', 'clip-path', 'mask', 'filter', 'cursor'];

/**
 * A node with children, later ones over earlier ones. Their elements stand in the same order inside its own. A shape is one too,
 * though its element can't hold others: with the first child it gets a group around its element.
 */
export class Container extends Displayable {
  readonly #children: Displayable[] = [];
  readonly #isShape: boolean;
  #group: SVGGElement | undefined;

  constructor(context: Context, tag = 'g', id?: Id, isShape = false) {
    super(context, tag, id);
    this.#isShape = isShape;
  }

  addChild(child: Displayable): void {
    child.removeFromParent();
    this.#insert(child, this.#children.length);
  }

  /** Shapes override this and its like, so that nobody has to count what they draw of themselves. */
  addChildAt(child: Displayable, index: number): void {
    this.AddChildAt(child, index);
  }

  protected AddChildAt(child: Displayable, index: number): void {
    const count = this.#children.length;
    if (index < 0 || index > count || this.#children[index] === child) return;
    const isMovedToEnd = child.getParent() === this && index === count;
    child.removeFromParent();
    this.#insert(child, isMovedToEnd ? index - 1 : index);
  }

  contains(node: Displayable): boolean {
    return node.getParent() === this;
  }

  getChildAfter(child: Displayable): Displayable | undefined {
    return this.contains(child) ? this.#children[this.#children.indexOf(child) + 1] : undefined;
  }

  getChildBefore(child: Displayable): Displayable | undefined {
    return this.#children[this.#children.indexOf(child) - 1];
  }

  getChildAt(index: number): Displayable | undefined {
    return this.#children[index];
  }

  getChildIndex(node: Displayable): number {
    return this.#children.indexOf(node);
  }

  getNumChildren(): number {
    return this.#children.length;
  }

  /** The child is not destroyed: it can be added again anywhere. */
  removeChild(child: Displayable): void {
    if (this.contains(child)) this.#removeAt(this.#children.lastIndexOf(child));
  }

  removeChildAt(index: number): Displayable | undefined {
    return this.#removeAt(index);
  }

  removeChildren(): void {
    // From the end, where nothing has to move up.
    while (this.#children.length > 0) this.#removeAt(this.#children.length - 1);
  }

  override destroy(): void {
    super.destroy();
    for (const child of this.#children) child.destroy();
  }

  override getElem(): SVGElement {
    return this.#group ?? super.getElem();
  }

  /** What holds the elements of the children. */
  getContainerElem(): SVGElement {
    return this.getElem();
  }

  /** In pictures for comparison the box is that of the nodes, since browsers measure texts differently. */
  override getDimensions(target?: Displayable): Rectangle {
    if (!Agent.isEnvironmentTest() || this.#children.length === 0 || !this.CanOptimizeDimensions()) {
      return super.getDimensions(target);
    }
    const own = this.#isShape ? DisplayableUtils.getSvgDimensions(this._elem) : undefined;
    const box = this.#unite((node) => node.getDimensions(this), own);
    return this.ConvertCoordSpaceRect(box, target) ?? new Rectangle();
  }

  override getDimensionsWithStroke(): Rectangle | undefined {
    return this.#unite((node) => node.GetDimensionsWithStroke(this));
  }

  /** Only shapes have something of their own to add to the box of their children. */
  override GetDimensionsWithStroke(_target?: Displayable): Rectangle | undefined {
    return undefined;
  }

  /** Makes all shapes inside hollow, or full again, each in its own colour if it has one. */
  setHollow(color?: string, strokeWidth?: number): void {
    for (const child of this.#children) {
      if (!(child instanceof Container)) continue;
      const fill = child.getFill();
      child.setHollow(fill instanceof SolidFill ? fill.getColor() : color, strokeWidth);
    }
  }

  /** False for those whose children do not count for the boxes around them. */
  includeChildSubtree(): boolean {
    return true;
  }

  /** False for those that always want to be measured by the browser. */
  protected CanOptimizeDimensions(): boolean {
    return true;
  }

  protected GetAttributesTransferableToGroup(): readonly string[] {
    return TRANSFERABLE;
  }

  /** Puts a group around the element of a shape, which then can have children. */
  protected CreateChildGroupElem(): void {
    if (this.#group) return;
    const element = this.getElem();
    const group = createElement('g');
    element.replaceWith(group);
    group.append(element);
    this.#transfer(element, group);
    setOwner(group, this);
    this.#group = group;
  }

  #dropChildGroupElem(): void {
    const group = this.#group;
    if (!group) return;
    this.#group = undefined;
    const element = this.getElem();
    group.replaceWith(element);
    this.#transfer(group, element);
  }

  #transfer(from: Element, to: Element): void {
    const labels = from
      .getAttributeNames()
      .filter((name) => name === 'id' || name === 'role' || name.startsWith('aria-'));
    transferAttributes(from, to, [...this.GetAttributesTransferableToGroup(), ...labels]);
  }

  #insert(child: Displayable, index: number): void {
    if (this.#isShape) this.CreateChildGroupElem();
    const next = this.#children[index]?.getOuterElem() ?? null;
    this.getContainerElem().insertBefore(child.getOuterElem(), next);
    this.#children.splice(index, 0, child);
    child.setParent(this);
  }

  #removeAt(index: number): Displayable | undefined {
    const child = this.#children[index];
    if (!child) return undefined;
    child.getOuterElem().remove();
    this.#children.splice(index, 1);
    child.setParent(undefined);
    if (this.#isShape && this.#children.length === 0) this.#dropChildGroupElem();
    return child;
  }

  /** The box around those of all nodes inside. */
  #unite(boxOf: (node: Displayable) => Rectangle | undefined, own?: Rectangle): Rectangle | undefined {
    let union = own;
    const nodes = [...this.#children];
    for (const node of nodes) {
      const isOpen = node instanceof Container && node.includeChildSubtree();
      if (isOpen) nodes.push(...node.#children);
      // A group has no box besides those of its children, and an empty one would count as a point at the origin.
      const box = isOpen && !node.#isShape ? undefined : boxOf(node);
      if (box) union = union?.getUnion(box) ?? box;
    }
    return union;
  }
}
