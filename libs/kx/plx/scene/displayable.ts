import type { Id } from '../component/contract.ts';
import { Point } from '../geom/point.ts';
import { Rectangle } from '../geom/rectangle.ts';
import { Agent } from '../util/agent.ts';
import { AriaUtils } from './ariaUtils.ts';
import type { ClipPath } from './clipPath.ts';
import type { Container } from './container.ts';
import type { Context } from './context.ts';
import { DisplayableUtils } from './displayableUtils.ts';
import { ListeningNode } from './listeningNode.ts';
import type { Mask } from './mask.ts';
import { setOwner } from './owners.ts';
import type { Shadow } from './shadow.ts';
import { createShadowFilter, type ShadowedNode } from './shadowFilter.ts';
import { setAttribute, urlOf } from './svgElements.ts';
import { uniqueIds } from './uniqueIds.ts';

/** Short description of an item: a text, or a function that gets the item's context. */
export type ShortDesc = string | ((context: unknown) => string | undefined) | undefined;

/** Base class of everything that is drawn. A node's own coordinates are those of its content, before its transform. */
export class Displayable extends ListeningNode {
  #parent: Container | undefined;
  #clipPath: ClipPath | undefined;
  #mask: Mask | undefined;
  #shadows: readonly Shadow[] = [];
  #filter: SVGFilterElement | undefined;
  #ariaRole: string | undefined;
  #ariaProperties: Map<string, unknown> | undefined;

  constructor(context: Context, tag: string, id?: Id) {
    super(context, tag, id);
    setOwner(this._elem, this);
  }

  static resolveShortDesc(description: ShortDesc, getContext: () => unknown): string | undefined {
    return typeof description === 'function' ? description(getContext()) : description;
  }

  /** Returns the text that screen readers speak for an item: its description, then its states. */
  static generateAriaLabel(
    description: ShortDesc,
    states: readonly string[] = [],
    getContext: () => unknown = () => undefined,
  ): string {
    const text = Displayable.resolveShortDesc(description, getContext);
    return [text, states.join(AriaUtils.ARIA_LABEL_STATE_DELIMITER)]
      .filter(Boolean)
      .join(AriaUtils.ARIA_LABEL_DESC_DELIMITER);
  }

  getParent(): Container | undefined {
    return this.#parent;
  }

  /** Only containers call this, after they have moved the node's element. Use `addChild` instead. */
  setParent(parent: Container | undefined): void {
    this.#parent = parent;
  }

  removeFromParent(): void {
    this.#parent?.removeChild(this);
  }

  isDescendantOf(node: Displayable | undefined): boolean {
    for (let ancestor = this.#parent; ancestor; ancestor = ancestor.getParent()) if (ancestor === node) return true;
    return false;
  }

  /** Clips the node. The clip path uses the parent's coordinates. */
  setClipPath(clip?: ClipPath): void {
    const old = this.#clipPath;
    if (clip?.getId() === old?.getId()) return;
    const definitions = this.getCtx().getDefinitions();
    this.#clipPath = clip;
    if (clip && this.hasTransform()) this.wrapInOuterElem();
    setAttribute(this.getOuterElem(), 'clip-path', clip && urlOf(definitions.useClipPath(clip)));
    if (old) definitions.releaseClipPath(old);
  }

  setMask(mask?: Mask): void {
    const old = this.#mask;
    if (mask === old) return;
    const definitions = this.getCtx().getDefinitions();
    this.#mask = mask;
    if (mask && this.hasTransform()) this.wrapInOuterElem();
    setAttribute(this.getOuterElem(), 'mask', mask && urlOf(definitions.useMask(mask)));
    if (old) definitions.releaseMask(old);
  }

  addDrawEffect(effect: Shadow): void {
    this.#shadows = [...this.#shadows, effect];
    this.#applyDrawEffects();
  }

  removeAllDrawEffects(): void {
    if (this.#shadows.length === 0) return;
    this.#shadows = [];
    this.#applyDrawEffects();
  }

  /**
   * Whether the node is only a stroke, such as a line, so that its shadow needs additional space for the stroke's
   * width.
   */
  requiresStrokeAdjustmentForShadow(): boolean {
    return false;
  }

  localToStage(point: Point): Point {
    let result = new Point(point.x, point.y);
    for (const node of this.getPathToStage()) result = node.getMatrix().transformPoint(result);
    return result;
  }

  stageToLocal(point: Point): Point {
    let result = new Point(point.x, point.y);
    for (const node of this.getPathToStage().reverse()) result = node.getMatrix().invert().transformPoint(result);
    return result;
  }

  /** Returns the node itself, its parent and so on. */
  getPathToStage(): Displayable[] {
    const path: Displayable[] = [this];
    for (let ancestor = this.#parent; ancestor; ancestor = ancestor.getParent()) path.push(ancestor);
    return path;
  }

  /**
   * Converts a box from this node's coordinates to those of another node. Uses only two corners, so it's wrong for
   * rotated nodes.
   */
  ConvertCoordSpaceRect(box: Rectangle, target?: Displayable): Rectangle;
  ConvertCoordSpaceRect(box: Rectangle | undefined, target?: Displayable): Rectangle | undefined;
  ConvertCoordSpaceRect(box: Rectangle | undefined, target?: Displayable): Rectangle | undefined {
    if (!box || !target || target === this) return box;
    const convert = (x: number, y: number) => target.stageToLocal(this.localToStage(new Point(x, y)));
    const [one, other] = [convert(box.x, box.y), convert(box.x + box.w, box.y + box.h)];
    return new Rectangle(
      Math.min(one.x, other.x),
      Math.min(one.y, other.y),
      Math.abs(one.x - other.x),
      Math.abs(one.y - other.y),
    );
  }

  /**
   * Returns the box measured by the browser, in this node's coordinates. Undefined if it can't be measured, for example
   * because the element isn't displayed.
   */
  GetSvgDimensions(): Rectangle | undefined {
    return DisplayableUtils.getSvgDimensions(this.getElem());
  }

  /**
   * Returns the box of the node without its stroke, in its own coordinates or in those of `target`. Empty if it can't
   * be measured.
   */
  getDimensions(target?: Displayable): Rectangle {
    return this.ConvertCoordSpaceRect(this.GetSvgDimensions(), target) ?? new Rectangle();
  }

  /**
   * Returns the box of the node and its children, with their strokes. Callers use this instead of
   * `GetDimensionsWithStroke`.
   */
  getDimensionsWithStroke(target?: Displayable): Rectangle | undefined {
    return this.GetDimensionsWithStroke(target);
  }

  /**
   * Returns the box of only what the node itself draws, with its stroke but without its children. Shapes override this.
   */
  GetDimensionsWithStroke(target?: Displayable): Rectangle | undefined {
    return this.ConvertCoordSpaceRect(this.GetElemDimensionsWithStroke(), target);
  }

  /** Shapes add half of the stroke width on each side. */
  GetElemDimensionsWithStroke(): Rectangle | undefined {
    return this.GetSvgDimensions();
  }

  getAriaRole(): string | undefined {
    return this.#ariaRole;
  }

  /**
   * While ARIA attributes are deferred, only `applyAriaProperties` writes the role to the page, unless `isImmediate` is
   * set.
   */
  setAriaRole(role?: string, isImmediate = false): void {
    this.#ariaRole = role;
    if (isImmediate || !Agent.deferAriaCreation()) setAttribute(this.GetAriaElem(), 'role', role || undefined);
  }

  getAriaProperty(name: string): unknown {
    return this.#ariaProperties?.get(name);
  }

  /** The name doesn't include "aria-". */
  setAriaProperty(name: string, value: unknown, isImmediate = false): void {
    if (!name) return;
    this.#ariaProperties ??= new Map();
    this.#ariaProperties.set(name, value);
    if (isImmediate || !Agent.deferAriaCreation()) this.#writeAriaProperty(name, value);
  }

  /** Writes attributes that were deferred until the item gets the keyboard focus. */
  applyAriaProperties(): void {
    if (!Agent.deferAriaCreation()) return;
    setAttribute(this.GetAriaElem(), 'role', this.#ariaRole || undefined);
    for (const [name, value] of this.#ariaProperties ?? []) this.#writeAriaProperty(name, value);
  }

  /**
   * Releases everything that the drawing keeps for this node. Doesn't remove the node: call `removeFromParent` for
   * that.
   */
  destroy(): void {
    this.EndKeyboardInput();
    this.removeAllDrawEffects();
    this.setClipPath();
    this.setMask();
    if (this.getFill()) this.setFill();
    if (this.getStroke()) this.setStroke();
  }

  /** Returns the element that gets the ARIA attributes. */
  protected GetAriaElem(): SVGElement {
    return this.getElem();
  }

  #writeAriaProperty(name: string, value: unknown): void {
    const text = value === undefined || value === null || value === '' ? undefined : String(value);
    setAttribute(this.GetAriaElem(), `aria-${name}`, name === 'label' ? AriaUtils.processAriaLabel(text) : text);
  }

  #applyDrawEffects(): void {
    this.#filter?.remove();
    this.#filter = undefined;
    if (this.#shadows.length > 0) {
      if (this.hasTransform()) this.wrapInOuterElem();
      this.#filter = createShadowFilter(uniqueIds.filter.next('filt'), this.#shadows, this.#measureForShadow());
      this.getCtx().appendDefs(this.#filter);
    }
    setAttribute(this.getOuterElem(), 'filter', this.#filter && urlOf(this.#filter.id));
  }

  #measureForShadow(): ShadowedNode {
    const context = this.getCtx();
    const isOnStage = this.isDescendantOf(context.getStage());
    const box = isOnStage ? this.getDimensions() : DisplayableUtils.getDimensionsForced(context, this);
    const [, , scaleX, scaleY] = this.getMatrix()._decompose();
    return {
      // A box without width and height means that the node isn't displayed yet. A line has one of the two.
      box: box.w === 0 && box.h === 0 ? undefined : box,
      scale: [scaleX, scaleY],
      strokeWidth: this.getStroke()?.getWidth(),
      isStrokeOnly: this.requiresStrokeAdjustmentForShadow(),
    };
  }
}
