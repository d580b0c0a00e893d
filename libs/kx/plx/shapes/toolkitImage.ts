import type { Id } from '../component/contract.ts';
import type { Dimension } from '../geom/dimension.ts';
import { Rectangle } from '../geom/rectangle.ts';
import type { Context } from '../scene/context.ts';
import type { Displayable } from '../scene/displayable.ts';
import { ToolkitUtils } from '../scene/toolkitUtils.ts';
import { Shape } from './shape.ts';

/** An image, stretched to its box. Screen readers skip it until it has a label. */
export class ToolkitImage extends Shape {
  constructor(context: Context, source = '', x = 0, y = 0, width?: number, height?: number, id?: Id) {
    super(context, 'image', id);
    this._elem.setAttribute('preserveAspectRatio', 'none');
    this.setSrc(ToolkitUtils.getImageUrl(context, source)).setX(x).setY(y).setWidth(width).setHeight(height);
    super.setAriaProperty('hidden', 'true');
  }

  getSrc(): string {
    return String(this.GetProperty('href') ?? '');
  }

  /** Only accepts a URL. The constructor also accepts a class name. */
  setSrc(source: string): this {
    return this.SetSvgProperty('href', source || undefined);
  }

  getX(): number {
    return this.getNumber('x');
  }

  setX(x: number): this {
    return this.SetSvgProperty('x', x);
  }

  getY(): number {
    return this.getNumber('y');
  }

  setY(y: number): this {
    return this.SetSvgProperty('y', y);
  }

  getWidth(): number {
    return this.getNumber('width');
  }

  /** Without width or height, the image has its natural size. */
  setWidth(width?: number): this {
    return this.SetSvgProperty('width', width);
  }

  getHeight(): number {
    return this.getNumber('height');
  }

  setHeight(height?: number): this {
    return this.SetSvgProperty('height', height);
  }

  __setDimensions(size: Dimension | Rectangle): void {
    this.setWidth(size.w).setHeight(size.h);
  }

  override setAriaProperty(name: string, value: unknown, isImmediate = false): void {
    super.setAriaProperty(name, value, isImmediate);
    if (name !== 'hidden') super.setAriaProperty('hidden', undefined, isImmediate);
  }

  override copyShape(): Shape {
    const [width, height] = [this.getWidth() || undefined, this.getHeight() || undefined];
    return new ToolkitImage(this.getCtx(), this.getSrc(), this.getX(), this.getY(), width, height);
  }

  override getDimensionsSelf(target?: Displayable): Rectangle {
    const box = new Rectangle(this.getX(), this.getY(), this.getWidth(), this.getHeight());
    return this.ConvertCoordSpaceRect(box, target);
  }

  /** Some browsers return an empty box until the image has loaded. */
  override GetSvgDimensions(): Rectangle | undefined {
    const box = super.GetSvgDimensions();
    return box && (box.w === 0 || box.h === 0) ? new Rectangle(box.x, box.y, this.getWidth(), this.getHeight()) : box;
  }

  /** Does nothing, since a border on an image wouldn't be visible. */
  override UpdateSelectionEffect(): void {}
}
