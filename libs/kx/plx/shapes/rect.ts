import type { Id } from '../component/contract.ts';
import { Rectangle } from '../geom/rectangle.ts';
import type { Context } from '../scene/context.ts';
import type { Displayable } from '../scene/displayable.ts';
import type { Stroke } from '../scene/stroke.ts';
import { type AttributeValue, setAttribute } from '../scene/svgElements.ts';
import { CSSStyle } from '../style/cssStyle.ts';
import { Shape } from './shape.ts';

/** Position of a border: centered on the edge, or completely outside or inside. */
export type StrokeAlignment = 'center' | 'outer' | 'inner';

/** Change of each attribute when the drawn edge moves outward by 1. */
const GROWTH_FACTORS: Readonly<Record<string, number>> = { x: -1, y: -1, width: 2, height: 2 };

/** Getters return the position and size that were set, regardless of the border's alignment. */
export class Rect extends Shape {
  #alignment: StrokeAlignment = 'center';

  constructor(context: Context, x = 0, y = 0, width = 0, height = 0, id?: Id) {
    super(context, 'rect', id);
    this.setX(x).setY(y).setWidth(width).setHeight(height);
  }

  getX(): number {
    return this.getNumber('x');
  }

  setX(x: number): this {
    return this.SetSvgProperty('x', x, 0);
  }

  getY(): number {
    return this.getNumber('y');
  }

  setY(y: number): this {
    return this.SetSvgProperty('y', y, 0);
  }

  getWidth(): number {
    return this.getNumber('width');
  }

  setWidth(width: number): this {
    return this.SetSvgProperty('width', width, 0);
  }

  getHeight(): number {
    return this.getNumber('height');
  }

  setHeight(height: number): this {
    return this.SetSvgProperty('height', height, 0);
  }

  getRx(): number | string | undefined {
    return this.#getRadius('rx');
  }

  setRx(rx?: number | string): this {
    return this.SetSvgProperty('rx', rx);
  }

  getRy(): number | string | undefined {
    return this.#getRadius('ry');
  }

  setRy(ry?: number | string): this {
    return this.SetSvgProperty('ry', ry);
  }

  setCornerRadius(rx?: number | string, ry?: number | string): this {
    return this.setRx(rx).setRy(ry);
  }

  setRect(box: Rectangle): this;
  setRect(x: number, y: number, width: number, height: number): this;
  setRect(first: Rectangle | number, y = 0, width = 0, height = 0): this {
    const box = first instanceof Rectangle ? first : new Rectangle(first, y, width, height);
    return this.setX(box.x).setY(box.y).setWidth(box.w).setHeight(box.h);
  }

  getStrokeAlignment(): StrokeAlignment {
    return this.#alignment;
  }

  setStrokeAlignment(alignment: StrokeAlignment): void {
    if (alignment === this.#alignment) return;
    this.#alignment = alignment;
    this.#align();
  }

  override setStroke(stroke?: Stroke): void {
    super.setStroke(stroke);
    // Must run even if this stroke is unchanged: the offset also depends on the stroke of the copy on top, or of the
    // shape below.
    if (this.#alignment !== 'center') this.#align();
  }

  override SetSvgProperty(name: string, value: AttributeValue, initial?: string | number): this {
    super.SetSvgProperty(name, value, initial);
    if (this.#alignment !== 'center' && name in GROWTH_FACTORS) this.#align();
    return this;
  }

  /** Sets fill, border and corners as attributes. `getFill` and `getStroke` don't return them. */
  override setCSSStyle(style?: CSSStyle): void {
    super.setCSSStyle(style);
    if (!style) {
      this._elem.removeAttribute('style');
      return;
    }
    const attributes = {
      fill: CSSStyle.BACKGROUND_COLOR,
      stroke: CSSStyle.BORDER_COLOR,
      'stroke-width': CSSStyle.BORDER_WIDTH,
    };
    for (const [name, property] of Object.entries(attributes)) {
      const value = style.getStyle(property);
      if (value) setAttribute(this._elem, name, String(value));
    }
    const [rx, ry] = String(style.getStyle(CSSStyle.BORDER_RADIUS) ?? '')
      .trim()
      .split(' ');
    if (rx) this.setRx(rx);
    if (ry) this.setRy(ry);
  }

  override copyShape(): Shape {
    const copy = new Rect(this.getCtx(), this.getX(), this.getY(), this.getWidth(), this.getHeight());
    copy.setCornerRadius(this.getRx(), this.getRy()).setStrokeAlignment(this.#alignment);
    return copy;
  }

  override getDimensionsSelf(target?: Displayable): Rectangle {
    const box = new Rectangle(this.getX(), this.getY(), this.getWidth(), this.getHeight());
    return this.ConvertCoordSpaceRect(box, target);
  }

  override GetElemDimensionsWithStroke(): Rectangle | undefined {
    const box = super.GetElemDimensionsWithStroke();
    const offset = this.#getOffset();
    return box && new Rectangle(box.x - offset, box.y - offset, box.w + 2 * offset, box.h + 2 * offset);
  }

  #getRadius(name: string): number | string | undefined {
    const value = this.GetProperty(name);
    return typeof value === 'number' || typeof value === 'string' ? value : undefined;
  }

  /**
   * Returns how far the edge is drawn outside its position (negative: inside). This puts the borders of this shape and
   * of its copy next to each other.
   */
  #getOffset(): number {
    const stroke = this.getStroke();
    if (!stroke || this.#alignment === 'center') return 0;
    const half = stroke.getWidth() / 2;
    if (this.#alignment === 'outer') return half + (this.GetHoverSelectionInnerStroke()?.getWidth() ?? 0);
    const inset = half + (this.GetHoverSelectionOuterStroke()?.getWidth() ?? 0);
    // Browsers don't draw rectangles without a width or height, not even their borders.
    return -Math.min(inset, 0.49 * this.getWidth(), 0.49 * this.getHeight());
  }

  #align(): void {
    const offset = this.#getOffset();
    for (const [name, factor] of Object.entries(GROWTH_FACTORS)) {
      setAttribute(this._elem, name, this.getNumber(name) + factor * offset, 0);
    }
  }
}
