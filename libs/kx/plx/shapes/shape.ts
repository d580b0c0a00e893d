import type { Id } from '../component/contract.ts';
import { Rectangle } from '../geom/rectangle.ts';
import { Container } from '../scene/container.ts';
import type { Context } from '../scene/context.ts';
import type { Displayable } from '../scene/displayable.ts';
import type { Fill } from '../scene/fill.ts';
import { SolidFill } from '../scene/solidFill.ts';
import { Stroke } from '../scene/stroke.ts';
import { ColorUtils } from '../style/colorUtils.ts';
import { SelectionEffectUtils } from './selectionEffectUtils.ts';
import './shapes.css';

type StrokePair = readonly [inner: Stroke | undefined, outer: Stroke | undefined];

/** Not used for the inner shape, which has its own style. */
const CLASSES_OF_OUTER_SHAPE = 'kx-plx-default-border-width kx-plx-default-border-color';

/**
 * A shape that users can select and hover. While selected or hovered, it contains a copy of itself with another stroke,
 * so that its border has two colors and is visible on any background. The copy is the first child, but `addChildAt`,
 * `getChildIndex` and `removeChildAt` don't count it.
 */
export abstract class Shape extends Container {
  /** Stroke to restore when the shape is neither selected nor hovered. */
  OriginalStroke: Stroke | undefined;
  protected IsSelected = false;
  protected IsShowingHoverEffect = false;
  /** Copy on top of this shape. It's stored even after it was removed from the drawing. */
  protected InnerShape: Shape | undefined;
  protected HoverInnerStroke: Stroke | undefined;
  protected HoverOuterStroke: Stroke | undefined;
  protected SelectedInnerStroke: Stroke | undefined;
  protected SelectedOuterStroke: Stroke | undefined;
  protected SelectedHoverInnerStroke: Stroke | undefined;
  protected SelectedHoverOuterStroke: Stroke | undefined;
  #isStrokeRecorded = false;
  #isSelectable = false;
  #feedbackClass: string | undefined;
  #outerShape: Shape | undefined;
  /** Fill and stroke to restore when the shape is no longer hollow. */
  #paintBeforeHollow: { readonly fill: Fill | undefined; readonly stroke: Stroke | undefined } | undefined;

  constructor(context: Context, tag: string, id?: Id) {
    super(context, tag, id, true);
  }

  /** Returns a new shape with the same geometry, without id, paint and classes. */
  abstract copyShape(): Shape;

  /** Returns the box of the geometry. Undefined for shapes that only the browser can measure. */
  getDimensionsSelf(_target?: Displayable): Rectangle | undefined {
    return undefined;
  }

  isSelectable(): boolean {
    return this.#isSelectable;
  }

  setSelectable(isSelectable: boolean): void {
    this.#isSelectable = isSelectable;
    this.setCursor(isSelectable ? SelectionEffectUtils.getSelectingCursor() : undefined);
  }

  setHoverStroke(inner?: Stroke, outer?: Stroke): this {
    this.HoverInnerStroke = inner;
    this.HoverOuterStroke = outer;
    return this;
  }

  setSelectedStroke(inner?: Stroke, outer?: Stroke): this {
    this.SelectedInnerStroke = inner;
    this.SelectedOuterStroke = outer;
    return this;
  }

  setSelectedHoverStroke(inner?: Stroke, outer?: Stroke): this {
    this.SelectedHoverInnerStroke = inner;
    this.SelectedHoverOuterStroke = outer;
    return this;
  }

  /** Lets style sheets draw the state, which the classes "kx-selected" and "kx-hover" indicate. */
  setFeedbackClassName(name: string): void {
    this.addClassName(name);
    this.#feedbackClass = name;
  }

  isSelected(): boolean {
    return this.IsSelected;
  }

  setSelected(isSelected: boolean): void {
    if (isSelected === this.IsSelected) return;
    this.#recordStroke();
    this.IsSelected = isSelected;
    if (isSelected) this.UpdateSelectionEffect();
    this.#showState('kx-selected', isSelected);
  }

  isHoverEffectShown(): boolean {
    return this.IsShowingHoverEffect;
  }

  showHoverEffect(): void {
    this.#setHovered(true);
  }

  hideHoverEffect(): void {
    this.#setHovered(false);
  }

  isHollow(): boolean {
    return this.#paintBeforeHollow !== undefined;
  }

  /** Toggles between filled and hollow. By default, the outline of a hollow shape has the color of the fill. */
  override setHollow(color?: string, strokeWidth?: number): void {
    const savedPaint = this.#paintBeforeHollow;
    if (savedPaint) {
      this.#paintBeforeHollow = undefined;
      this.setFill(savedPaint.fill);
      this.setStroke(savedPaint.stroke);
      return;
    }
    const fill = this.getFill();
    this.#paintBeforeHollow = { fill, stroke: this.getStroke() };
    this.setInvisibleFill();
    if (color) this.setStroke(new Stroke(ColorUtils.getRGB(color), ColorUtils.getAlpha(color), strokeWidth));
    else if (fill instanceof SolidFill) this.setStroke(new Stroke(fill.getColor(), fill.getAlpha(), strokeWidth));
  }

  /** Replaces the inner shape with a new copy, which has the current geometry and fill. */
  override UpdateSelectionEffect(): void {
    if (!this.IsSelected && !this.IsShowingHoverEffect) return;
    const previousInner = this.InnerShape;
    const inner = this.copyShape();
    this.InnerShape = inner;
    inner._setOuterShape(this);
    inner.setFill(this.getFill());
    inner.setStroke(previousInner ? previousInner.getStroke() : this.getStroke());
    inner.setStyle(this.getStyle()).setClassName(this.getClassName());
    if (this.#feedbackClass) {
      inner.removeClassName(`${CLASSES_OF_OUTER_SHAPE} ${this.#feedbackClass}`);
      inner.addClassName(`${this.#feedbackClass}-inner-shape`);
    }
    inner.setMouseEnabled(false);
    inner.setCursor(SelectionEffectUtils.getSelectingCursor());
    // The new copy must be added before the previous one is removed. Without children, this shape's element would leave
    // its group, and a press on it would be lost.
    this.AddChildAt(inner, 0);
    if (previousInner) this.removeChild(previousInner);
    previousInner?.destroy();
  }

  _setOuterShape(shape: Shape): void {
    this.#outerShape = shape;
  }

  /** Returns the stroke of the copy on top of this shape, if there is one. */
  GetHoverSelectionInnerStroke(): Stroke | undefined {
    return this.InnerShape && this.getStrokesOfState()[0];
  }

  /** If this shape is the copy on top of another one, returns the stroke of the shape below it. */
  GetHoverSelectionOuterStroke(): Stroke | undefined {
    return this.#outerShape?.getStrokesOfState()[1];
  }

  override addChildAt(child: Displayable, index: number): void {
    super.addChildAt(child, index + this._getInnerShapeCount());
  }

  override getChildIndex(child: Displayable): number {
    const index = super.getChildIndex(child);
    return index < 0 ? index : index - this._getInnerShapeCount();
  }

  override removeChildAt(index: number): Displayable | undefined {
    return super.removeChildAt(index + this._getInnerShapeCount());
  }

  override getDimensions(target?: Displayable): Rectangle {
    const hasNoChildren = this.getNumChildren() === this._getInnerShapeCount();
    return (hasNoChildren ? this.getDimensionsSelf(target) : undefined) ?? super.getDimensions(target);
  }

  override getDimensionsWithStroke(): Rectangle | undefined {
    const ownBox = this.GetDimensionsWithStroke();
    const childrenBox = super.getDimensionsWithStroke();
    return ownBox && childrenBox ? ownBox.getUnion(childrenBox) : (ownBox ?? childrenBox);
  }

  override GetDimensionsWithStroke(target?: Displayable): Rectangle | undefined {
    return this.ConvertCoordSpaceRect(this.GetElemDimensionsWithStroke(), target);
  }

  override GetElemDimensionsWithStroke(): Rectangle | undefined {
    const { x, y, w, h } = this.getDimensions();
    const width = this.getStroke()?.getWidth() ?? 0;
    return new Rectangle(x - width / 2, y - width / 2, w + width, h + width);
  }

  /**
   * Sets default strokes for shapes that are both selected and hovered: the inner stroke of hovered shapes, and the
   * outer stroke of selected ones, with its width adapted to the inner stroke.
   */
  protected CreateSelectedHoverStrokes(): void {
    this.SelectedHoverInnerStroke ??= this.HoverInnerStroke;
    const selected = this.SelectedOuterStroke;
    if (this.SelectedHoverOuterStroke || !selected) return;
    const growth = (this.HoverInnerStroke?.getWidth() ?? 0) - (this.SelectedInnerStroke?.getWidth() ?? 0);
    const width = selected.getWidth() + growth;
    this.SelectedHoverOuterStroke = new Stroke(selected.getColor(), selected.getAlpha(), width);
  }

  protected getStrokesOfState(): StrokePair {
    if (this.IsSelected && this.IsShowingHoverEffect) {
      this.CreateSelectedHoverStrokes();
      return [this.SelectedHoverInnerStroke, this.SelectedHoverOuterStroke];
    }
    if (this.IsSelected) return [this.SelectedInnerStroke, this.SelectedOuterStroke];
    return this.IsShowingHoverEffect ? [this.HoverInnerStroke, this.HoverOuterStroke] : [undefined, undefined];
  }

  protected _getInnerShapeCount(): number {
    return this.InnerShape && this.contains(this.InnerShape) ? 1 : 0;
  }

  protected override SvgPropertyChanged(_name: string): void {
    // Constructors also set properties. `UpdateSelectionEffect` must not run then, because subclasses aren't
    // initialized yet.
    if (this.IsSelected || this.IsShowingHoverEffect) this.UpdateSelectionEffect();
  }

  #setHovered(isHovered: boolean): void {
    if (isHovered === this.IsShowingHoverEffect) return;
    this.#recordStroke();
    this.IsShowingHoverEffect = isHovered;
    if (isHovered) this.UpdateSelectionEffect();
    this.#showState('kx-hover', isHovered);
  }

  #recordStroke(): void {
    if (!this.#isStrokeRecorded) this.OriginalStroke = this.getStroke();
    this.#isStrokeRecorded = true;
  }

  #showState(className: string, isOn: boolean): void {
    const inner = this.InnerShape;
    if (this.#feedbackClass) {
      for (const shape of [this, inner]) {
        if (isOn) shape?.addClassName(className);
        else shape?.removeClassName(className);
      }
    }
    // Some shapes, such as images, have no inner shape.
    if (!inner) return;
    if (!this.IsSelected && !this.IsShowingHoverEffect) {
      this.removeChild(inner);
      inner.setFill();
      this.setStroke(this.OriginalStroke);
    } else if (!this.#feedbackClass) {
      const [innerStroke, outerStroke] = this.getStrokesOfState();
      inner.setStroke(innerStroke);
      this.setStroke(outerStroke);
    }
  }
}
