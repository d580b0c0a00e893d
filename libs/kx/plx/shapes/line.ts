import type { Id } from '../component/contract.ts';
import { Rectangle } from '../geom/rectangle.ts';
import type { Context } from '../scene/context.ts';
import type { Displayable } from '../scene/displayable.ts';
import { DisplayableUtils } from '../scene/displayableUtils.ts';
import { setOwner } from '../scene/owners.ts';
import { createWith, transferAttributes } from '../scene/svgElements.ts';
import type { Css } from '../style/styleText.ts';
import { Shape } from './shape.ts';

export class Line extends Shape {
  /** Square that replaces the line while it's hollow. */
  #hollowSquare: SVGElement | undefined;

  constructor(context: Context, x1 = 0, y1 = 0, x2 = 0, y2 = 0, id?: Id) {
    super(context, 'line', id);
    this.setX1(x1).setY1(y1).setX2(x2).setY2(y2);
  }

  getX1(): number {
    return this.getNumber('x1');
  }

  setX1(x1: number): this {
    return this.SetSvgProperty('x1', x1, 0);
  }

  getY1(): number {
    return this.getNumber('y1');
  }

  setY1(y1: number): this {
    return this.SetSvgProperty('y1', y1, 0);
  }

  getX2(): number {
    return this.getNumber('x2');
  }

  setX2(x2: number): this {
    return this.SetSvgProperty('x2', x2, 0);
  }

  getY2(): number {
    return this.getNumber('y2');
  }

  setY2(y2: number): this {
    return this.SetSvgProperty('y2', y2, 0);
  }

  /**
   * Some styles need a line with an area, so this adds a tiny width or height to vertical and horizontal lines, unless
   * `keepsGeometry` is set.
   */
  override setStyle(style?: Css, keepsGeometry = false): this {
    if (style && !keepsGeometry) this.#addTinyExtent();
    return super.setStyle(style);
  }

  override setClassName(name?: string, keepsGeometry = false): this {
    if (name && !keepsGeometry) this.#addTinyExtent();
    return super.setClassName(name);
  }

  override isHollow(): boolean {
    return this.#hollowSquare !== undefined;
  }

  /**
   * Replaces the line with the outline of a square of the same width, as in legends. The next call shows the line
   * again.
   */
  override setHollow(): void {
    const line = this._elem;
    const old = this.#hollowSquare;
    if (old) {
      old.replaceWith(line);
      transferAttributes(old, line, this.GetAttributesTransferableToGroup());
      this.#hollowSquare = undefined;
      return;
    }
    const width = Math.abs(this.getX2() - this.getX1());
    const box = createWith('rect', {
      x: Math.min(this.getX1(), this.getX2()),
      y: this.getY1() - width / 2,
      width,
      height: width,
      stroke: line.getAttribute('stroke'),
      'stroke-opacity': line.getAttribute('stroke-opacity'),
      // Not visible, but makes the whole square receive pointer events.
      fill: '#ffffff',
      'fill-opacity': 0.001,
      'shape-rendering': 'crispEdges',
    });
    setOwner(box, this);
    line.replaceWith(box);
    transferAttributes(line, box, this.GetAttributesTransferableToGroup());
    this.#hollowSquare = box;
  }

  override getElem(): SVGElement {
    const element = super.getElem();
    return element === this._elem ? (this.#hollowSquare ?? element) : element;
  }

  override copyShape(): Shape {
    return new Line(this.getCtx(), this.getX1(), this.getY1(), this.getX2(), this.getY2());
  }

  override getDimensionsSelf(target?: Displayable): Rectangle {
    const [x1, y1, x2, y2] = [this.getX1(), this.getY1(), this.getX2(), this.getY2()];
    const box = new Rectangle(Math.min(x1, x2), Math.min(y1, y2), Math.abs(x1 - x2), Math.abs(y1 - y2));
    return this.ConvertCoordSpaceRect(box, target);
  }

  /** Some browsers exclude elements without an area from the box of their group. */
  override GetSvgDimensions(): Rectangle | undefined {
    const box = super.GetSvgDimensions();
    return box?.equals(new Rectangle()) ? DisplayableUtils.getSvgDimensions(this._elem) : box;
  }

  /** Gradients and shadows aren't visible on elements without width or height. */
  #addTinyExtent(): void {
    if (this.getX1() === this.getX2()) this.setX2(this.getX2() + 0.001);
    else if (this.getY1() === this.getY2()) this.setY2(this.getY2() + 0.001);
  }
}
