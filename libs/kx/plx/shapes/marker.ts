import type { Id } from '../component/contract.ts';
import { Rectangle } from '../geom/rectangle.ts';
import type { Context } from '../scene/context.ts';
import type { Displayable } from '../scene/displayable.ts';
import { Shape } from './shape.ts';

/**
 * A shape of a given size around a point. With `defersDrawing`, a setter only stores its value, and the next setter
 * draws.
 */
export abstract class Marker extends Shape {
  /** Center and size. */
  readonly #centerBox: Rectangle;

  constructor(context: Context, tag: string, centerBox: Rectangle, id?: Id) {
    super(context, tag, id);
    this.#centerBox = centerBox.clone();
  }

  /** Draws the marker with its current position and size. */
  protected abstract _updateSvgProperties(): void;

  getCx(): number {
    return this.#centerBox.x;
  }

  setCx(cx: number, defersDrawing = false): this {
    return this.#change({ x: cx }, defersDrawing);
  }

  getCy(): number {
    return this.#centerBox.y;
  }

  setCy(cy: number, defersDrawing = false): this {
    return this.#change({ y: cy }, defersDrawing);
  }

  setCenter(cx: number, cy: number, defersDrawing = false): this {
    return this.#change({ x: cx, y: cy }, defersDrawing);
  }

  getWidth(): number {
    return this.#centerBox.w;
  }

  setWidth(width: number, defersDrawing = false): this {
    return this.#change({ w: width }, defersDrawing);
  }

  getHeight(): number {
    return this.#centerBox.h;
  }

  setHeight(height: number, defersDrawing = false): this {
    return this.#change({ h: height }, defersDrawing);
  }

  setSize(width: number, height: number, defersDrawing = false): this {
    return this.#change({ w: width, h: height }, defersDrawing);
  }

  /**
   * Returns a box whose x and y are the center instead of a corner, so that animations can move and resize markers in
   * one step.
   */
  getCenterDimensions(): Rectangle {
    return this.#centerBox.clone();
  }

  setCenterDimensions({ x, y, w, h }: Rectangle): this {
    return this.#change({ x, y, w, h }, false);
  }

  override getDimensionsSelf(target?: Displayable): Rectangle {
    return this.ConvertCoordSpaceRect(this.getBox(), target);
  }

  protected getBox(): Rectangle {
    const { x, y, w, h } = this.#centerBox;
    return new Rectangle(x - w / 2, y - h / 2, w, h);
  }

  #change(change: Partial<Pick<Rectangle, 'x' | 'y' | 'w' | 'h'>>, defersDrawing: boolean): this {
    Object.assign(this.#centerBox, change);
    if (!defersDrawing) this._updateSvgProperties();
    return this;
  }
}
