import type { Id } from '../component/contract.ts';
import { Rectangle } from '../geom/rectangle.ts';
import { Agent } from '../util/agent.ts';
import type { Context } from './context.ts';
import { Displayable } from './displayable.ts';
import { DisplayableUtils } from './displayableUtils.ts';
import { setOwner } from './owners.ts';
import { SolidFill } from './solidFill.ts';
import { createElement, transferAttributes } from './svgElements.ts';

/** Attributes that also affect a shape's children, and therefore belong on the group around them. */
const TRANSFERABLE = ['transform', 'opacity', 'visibility', 'pointer-events', 'clip-path', 'mask', 'filter', 'cursor'];

/**
 * A node with children. Later children are drawn over earlier ones, and their elements have the same order. Shapes can
 * have children too, although their SVG elements can't: the first child adds a group around the shape's element.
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

  /**
   * Shapes override this and other methods with an index, so that callers don't have to count the nodes that a shape
   * adds itself.
   */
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

  /** Doesn't destroy the child: it can be added again anywhere. */
  removeChild(child: Displayable): void {
    if (this.contains(child)) this.#removeAt(this.#children.lastIndexOf(child));
  }

  removeChildAt(index: number): Displayable | undefined {
    return this.#removeAt(index);
  }

  removeChildren(): void {
    // Starts at the end, so that no other child has to move up.
    while (this.#children.length > 0) this.#removeAt(this.#children.length - 1);
  }

  override destroy(): void {
    super.destroy();
    for (const child of this.#children) child.destroy();
  }

  override getElem(): SVGElement {
    return this.#group ?? super.getElem();
  }

  /** Returns the element that contains the children's elements. */
  getContainerElem(): SVGElement {
    return this.getElem();
  }

  /** In a test environment, unites the boxes of the children, because browsers measure texts differently. */
  override getDimensions(target?: Displayable): Rectangle {
    if (!Agent.isEnvironmentTest() || this.#children.length === 0 || !this.CanOptimizeDimensions()) {
      return super.getDimensions(target);
    }
    const ownBox = this.#isShape ? DisplayableUtils.getSvgDimensions(this._elem) : undefined;
    const box = this.#unite((node) => node.getDimensions(this), ownBox);
    return this.ConvertCoordSpaceRect(box, target) ?? new Rectangle();
  }

  override getDimensionsWithStroke(): Rectangle | undefined {
    return this.#unite((node) => node.GetDimensionsWithStroke(this));
  }

  /** Returns nothing, since only shapes add something to the box of their children. */
  override GetDimensionsWithStroke(_target?: Displayable): Rectangle | undefined {
    return undefined;
  }

  /**
   * Toggles all shapes inside between filled and hollow. A shape with a solid fill uses its own color for the outline.
   */
  setHollow(color?: string, strokeWidth?: number): void {
    for (const child of this.#children) {
      if (!(child instanceof Container)) continue;
      const fill = child.getFill();
      child.setHollow(fill instanceof SolidFill ? fill.getColor() : color, strokeWidth);
    }
  }

  /** False if the children don't count when the boxes of outer nodes are measured. */
  includeChildSubtree(): boolean {
    return true;
  }

  /** False if only the browser may measure this node. */
  protected CanOptimizeDimensions(): boolean {
    return true;
  }

  protected GetAttributesTransferableToGroup(): readonly string[] {
    return TRANSFERABLE;
  }

  /** Puts a group around the element of a shape, so that it can have children. */
  protected CreateChildGroupElem(): void {
    if (this.#group) return;
    const element = this.getElem();
    const group = createElement('g');
    element.replaceWith(group);
    group.append(element);
    this.#moveAttributes(element, group);
    setOwner(group, this);
    this.#group = group;
  }

  #dropChildGroupElem(): void {
    const group = this.#group;
    if (!group) return;
    this.#group = undefined;
    const element = this.getElem();
    group.replaceWith(element);
    this.#moveAttributes(group, element);
  }

  #moveAttributes(from: Element, to: Element): void {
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
    this.getCtx().handleRemoval(child);
    if (this.#isShape && this.#children.length === 0) this.#dropChildGroupElem();
    return child;
  }

  /** Returns the box around all nodes inside. */
  #unite(getBox: (node: Displayable) => Rectangle | undefined, ownBox?: Rectangle): Rectangle | undefined {
    let union = ownBox;
    const nodes = [...this.#children];
    for (const node of nodes) {
      const includesChildren = node instanceof Container && node.includeChildSubtree();
      if (includesChildren) nodes.push(...node.#children);
      // A group only has the box of its children. An empty group would count as a point at the origin.
      const box = includesChildren && !node.#isShape ? undefined : getBox(node);
      if (box) union = union?.getUnion(box) ?? box;
    }
    return union;
  }
}
