import type { Id } from '../component/contract.ts';
import { Rectangle } from '../geom/rectangle.ts';
import type { Context } from '../scene/context.ts';
import type { Displayable } from '../scene/displayable.ts';
import { Shape } from './shape.ts';

/** A shape of a given size around a point. With `isToWait`, setters don't draw: the next setter does. */
export abstract class Marker extends Shape {
  /** Center and size. */
  readonly #place: Rectangle;

  constructor(context: Context, tag: string, place: Rectangle, id?: Id) {
    super(context, tag, id);
    this.#place = place.clone();
  }

  /** Draws the marker with its current position and size. */
  protected abstract _updateSvgProperties(): void;

  getCx(): number {
    return this.#place.x;
  }

  setCx(cx: number, isToWait = false): this {
    return this.#change({ x: cx }, isToWait);
  }

  getCy(): number {
    return this.#place.y;
  }

  setCy(cy: number, isToWait = false): this {
    return this.#change({ y: cy }, isToWait);
  }

  setCenter(cx: number, cy: number, isToWait = false): this {
    return this.#change({ x: cx, y: cy }, isToWait);
  }

  getWidth(): number {
    return this.#place.w;
  }

  setWidth(width: number, isToWait = false): this {
    return this.#change({ w: width }, isToWait);
  }

  getHeight(): number {
    return this.#place.h;
  }

  setHeight(height: number, isToWait = false): this {
    return this.#change({ h: height }, isToWait);
  }

  setSize(width: number, height: number, isToWait = false): this {
    return this.#change({ w: width, h: height }, isToWait);
  }

  /**
   * Returns a box whose x and y are the center instead of a corner, so that animations can move and resize markers in
   * one step.
   */
  getCenterDimensions(): Rectangle {
    return this.#place.clone();
  }

  setCenterDimensions({ x, y, w, h }: Rectangle): this {
    return this.#change({ x, y, w, h }, false);
  }

  override getDimensionsSelf(target?: Displayable): Rectangle {
    return this.ConvertCoordSpaceRect(this.getBox(), target);
  }

  protected getBox(): Rectangle {
    const { x, y, w, h } = this.#place;
    return new Rectangle(x - w / 2, y - h / 2, w, h);
  }

  #change(change: Partial<Pick<Rectangle, 'x' | 'y' | 'w' | 'h'>>, isToWait: boolean): this {
    Object.assign(this.#place, change);
    if (!isToWait) this._updateSvgProperties();
    return this;
  }
}
