import { ColorUtils } from '../style/colorUtils.ts';
import { CSSStyle } from '../style/cssStyle.ts';
import type { Css } from '../style/styleText.ts';
import type { Fill } from './fill.ts';
import { SolidFill } from './solidFill.ts';
import { Stroke } from './stroke.ts';
import { setAttribute, urlOf } from './svgElements.ts';
import { SvgNode } from './svgNode.ts';

/**
 * A node with a fill, a stroke, a class name and an inline style. All are set on the element that draws, not on a group
 * around it.
 */
export abstract class PaintedNode extends SvgNode {
  #fill: Fill | undefined;
  #stroke: Stroke | undefined;
  #className: string | undefined;
  #style: Css | undefined;
  #cssStyle: CSSStyle | undefined;

  getFill(): Fill | undefined {
    return this.#fill;
  }

  /** Without a fill, nothing is painted. A node that never had a fill inherits the one of its group. */
  setFill(fill?: Fill): void {
    const old = this.#fill;
    if (fill && fill === old) return;
    this.#fill = fill;
    if (!fill) {
      this._elem.setAttribute('fill', 'none');
      this._elem.removeAttribute('fill-opacity');
    } else if (fill instanceof SolidFill) {
      const paint = ColorUtils.fixColorForPlatform(fill.getColor(), fill.getAlpha());
      if (paint) this._elem.setAttribute('fill', paint.color);
      setAttribute(this._elem, 'fill-opacity', paint?.alpha);
    } else {
      this._elem.setAttribute('fill', urlOf(this.getCtx().getDefinitions().useFill(fill)));
      this._elem.removeAttribute('fill-opacity');
    }
    if (old && !(old instanceof SolidFill)) this.getCtx().getDefinitions().releaseFill(old);
    if (fill) this.UpdateSelectionEffect();
  }

  setSolidFill(color: string, alpha?: number): void {
    this.setFill(new SolidFill(color, alpha));
  }

  setInvisibleFill(): void {
    this.setFill(SolidFill.invisibleFill());
  }

  getStroke(): Stroke | undefined {
    return this.#stroke;
  }

  setStroke(stroke?: Stroke): void {
    const old = this.#stroke;
    if (stroke === old) return;
    this.#stroke = stroke;
    const element = this._elem;
    const paint = stroke && ColorUtils.fixColorForPlatform(stroke.getColor(), stroke.getAlpha());
    const dash = stroke?.getDashProps();
    const line = stroke?.getLineProps();
    setAttribute(element, 'stroke', paint?.color);
    setAttribute(element, 'stroke-opacity', paint?.alpha);
    setAttribute(element, 'stroke-width', stroke?.getWidth());
    // Never removed, so that a scaled shape keeps its stroke width even when it gets another stroke on selection.
    if (stroke?.isFixedWidth()) element.setAttribute('vector-effect', 'non-scaling-stroke');
    // Only written if changed: few strokes have these, and a drawing can have thousands of nodes.
    if (dash !== old?.getDashProps()) {
      setAttribute(element, 'stroke-dasharray', dash?.dashArray || undefined);
      setAttribute(element, 'stroke-dashoffset', dash?.dashOffset || undefined);
    }
    if (line !== old?.getLineProps()) {
      setAttribute(element, 'stroke-linejoin', line?.lineJoin || undefined);
      setAttribute(element, 'stroke-linecap', line?.lineCap || undefined);
      setAttribute(element, 'stroke-miterlimit', line?.miterLimit || undefined);
    }
  }

  setSolidStroke(color: string, alpha?: number, width?: number): void {
    this.setStroke(new Stroke(color, alpha, width));
  }

  getClassName(): string | undefined {
    return this.#className;
  }

  setClassName(name?: string): this {
    if (name || this.#className) setAttribute(this._elem, 'class', name || undefined);
    this.#className = name;
    return this;
  }

  addClassName(name: string): void {
    this._elem.classList.add(...name.split(/\s+/).filter(Boolean));
    this.#className = this._elem.getAttribute('class') ?? undefined;
  }

  removeClassName(name: string): void {
    this._elem.classList.remove(...name.split(/\s+/).filter(Boolean));
    this.#className = this._elem.getAttribute('class') || undefined;
  }

  getStyle(): Css | undefined {
    return this.#style;
  }

  /** Replaces the whole inline style. */
  setStyle(style?: Css): this {
    if (this.#style) this._elem.removeAttribute('style');
    if (style) CSSStyle.applyCssObjectToElement(style, this._elem);
    this.#style = style;
    return this;
  }

  getCSSStyle(): CSSStyle | undefined {
    return this.#cssStyle;
  }

  /** Texts and boxes apply this style. Other nodes only store it. */
  setCSSStyle(style?: CSSStyle): void {
    this.#cssStyle = style;
  }

  /** Shapes override this to draw a copy on top of themselves while they are selected or hovered. */
  UpdateSelectionEffect(): void {}
}
