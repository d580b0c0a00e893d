import type { Id } from '../component/contract.ts';
import { PathUtils } from '../geom/pathUtils.ts';
import { Rectangle } from '../geom/rectangle.ts';
import type { Context } from '../scene/context.ts';
import type { Displayable } from '../scene/displayable.ts';
import { DisplayableUtils } from '../scene/displayableUtils.ts';
import { Stroke } from '../scene/stroke.ts';
import { setAttribute } from '../scene/svgElements.ts';
import { Cache } from '../util/cache.ts';
import { Marker } from './marker.ts';
import { fitOutline, getPolygonPoints, HUMAN, isPolygonMarker, Outline, outlineWithRadius } from './markerOutlines.ts';
import { Path } from './path.ts';
import { SelectionEffectUtils } from './selectionEffectUtils.ts';
import type { Shape } from './shape.ts';

export type MarkerType =
  'circle' | 'ellipse' | 'square' | 'rectangle' | 'diamond' | 'triangleUp' | 'triangleDown' | 'plus' | 'star' | 'human';

export interface SimpleMarkerOptions {
  /** CSS border radius, for squares and rectangles. */
  readonly borderRadius?: string | undefined;
  /** Default: true. Rectangles and ellipses always fill their box. */
  readonly keepsAspectRatio?: boolean | undefined;
  /** Centers the marker on a whole pixel and gives it sides of even length, so that edges are sharp. */
  readonly isOnWholePixels?: boolean | undefined;
  readonly id?: Id;
}

/** Measured paths. Their number is limited, because applications can have any number of custom shapes. */
const outlines = new Cache<string, Outline>(100);

function measureOutline(context: Context, data: string): Outline {
  const cached = outlines.get(data);
  if (cached) return cached;
  const path = new Path(context, data);
  const box = DisplayableUtils.getDimensionsForced(context, path);
  // A drawing that isn't displayed can't be measured, so this uses the points of the path, and doesn't cache the
  // result.
  if (box.w === 0 && box.h === 0) return new Outline(data, PathUtils.getDimensions(path.getCommandsArray()));
  const outline = new Outline(data, box);
  outlines.put(data, outline);
  return outline;
}

function placeOnWholePixels({ x, y, w, h }: Rectangle): Rectangle {
  const even = (length: number) => Math.round(length) + (Math.round(length) % 2);
  return new Rectangle(Math.round(x), Math.round(y), even(w), even(h));
}

const tagOf = (type: string) =>
  type === 'circle' || type === 'ellipse' ? type : isPolygonMarker(type) ? 'polygon' : 'path';

const strokeOf = (color: string, width: number) => new Stroke(color, 1, width, true);

/** Symbol of a data point or a legend entry: a predefined shape, or any path data. */
export class SimpleMarker extends Marker {
  static readonly CIRCLE = 'circle';
  static readonly ELLIPSE = 'ellipse';
  static readonly SQUARE = 'square';
  static readonly RECTANGLE = 'rectangle';
  static readonly DIAMOND = 'diamond';
  static readonly TRIANGLE_UP = 'triangleUp';
  static readonly TRIANGLE_DOWN = 'triangleDown';
  static readonly PLUS = 'plus';
  static readonly STAR = 'star';
  static readonly HUMAN = 'human';
  /** For callers that want round corners. Markers have none by default. */
  static readonly DEFAULT_BORDER_RADIUS = '6';

  readonly #type: string;
  readonly #borderRadius: string | undefined;
  #keepsAspectRatio: boolean;
  /** Outline with round corners, as first drawn. When the marker changes its size, the corners scale with it. */
  #outline: Outline | undefined;
  #dataColor = '#000000';
  #text: Displayable | undefined;

  constructor(
    context: Context,
    type: MarkerType | (string & {}) | undefined,
    cx: number,
    cy: number,
    width: number,
    height: number,
    { borderRadius, keepsAspectRatio = true, isOnWholePixels, id }: SimpleMarkerOptions = {},
  ) {
    const drawnType = type === 'circle' && !keepsAspectRatio ? 'ellipse' : type || 'rectangle';
    const centerAndSize = new Rectangle(cx, cy, width, height);
    super(context, tagOf(drawnType), isOnWholePixels ? placeOnWholePixels(centerAndSize) : centerAndSize, id);
    this.#type = drawnType;
    this.#keepsAspectRatio = keepsAspectRatio;
    this.#borderRadius = borderRadius === '0' ? undefined : borderRadius || undefined;
    this.#draw();
  }

  getType(): string {
    return this.#type;
  }

  /** Returns the smaller side. */
  getSize(): number {
    return Math.min(this.getWidth(), this.getHeight());
  }

  getMaintainAspectRatio(): boolean {
    return this.#keepsAspectRatio;
  }

  /** Takes effect with the next change of position or size. */
  setMaintainAspectRatio(keepsAspectRatio: boolean): void {
    this.#keepsAspectRatio = keepsAspectRatio;
  }

  GetStrokeWidth(): number {
    return this.getStroke()?.getWidth() ?? 0;
  }

  getDataColor(): string {
    return this.#dataColor;
  }

  /** Also sets the default borders for the selected and hovered states, unless `isWithoutStrokes` is set. */
  setDataColor(color: string, isWithoutStrokes = false): void {
    this.#dataColor = color;
    if (isWithoutStrokes) return;
    const hoverColor = SelectionEffectUtils.getHoverBorderColor(color);
    this.setHoverStroke(strokeOf('#FFFFFF', 1), strokeOf(hoverColor, 3.5));
    this.setSelectedStroke(strokeOf('#FFFFFF', 1.5), strokeOf('#5A5A5A', 4.5));
    this.setSelectedHoverStroke(strokeOf('#FFFFFF', 1.5), strokeOf(hoverColor, 4.5));
  }

  /** Sets a text that belongs to the marker and fades with it. */
  setText(text?: Displayable): void {
    this.#text = text;
  }

  override setAlpha(alpha: number): void {
    const old = this.getAlpha();
    super.setAlpha(alpha);
    if (this.getAlpha() !== old) this.#text?.setAlpha(alpha);
  }

  override setHollow(color?: string): void {
    super.setHollow(color, this.GetStrokeWidth() || 1);
  }

  override copyShape(): Shape {
    const [cx, cy, width, height] = [this.getCx(), this.getCy(), this.getWidth(), this.getHeight()];
    const copy = new SimpleMarker(this.getCtx(), this.#type, cx, cy, width, height, {
      borderRadius: this.#borderRadius,
      keepsAspectRatio: this.#keepsAspectRatio,
    });
    copy.#outline = this.#outline;
    copy.#draw();
    return copy;
  }

  /** Returns the box of the symbol, without its children. */
  override getDimensions(target?: Displayable): Rectangle {
    return this.getDimensionsSelf(target);
  }

  protected override _updateSvgProperties(): void {
    this.#draw();
    this.UpdateSelectionEffect();
  }

  #draw(): void {
    const centerAndSize = this.getCenterDimensions();
    const points = getPolygonPoints(this.#type, centerAndSize, this.#keepsAspectRatio);
    if (points) {
      this.#writeAttribute('points', points.join(' '));
    } else if (this.#type === 'circle' || this.#type === 'ellipse') {
      this.#writeAttribute('cx', centerAndSize.x, 0);
      this.#writeAttribute('cy', centerAndSize.y, 0);
      if (this.#type === 'circle') {
        this.#writeAttribute('r', this.getSize() / 2);
      } else {
        this.#writeAttribute('rx', centerAndSize.w / 2);
        this.#writeAttribute('ry', centerAndSize.h / 2);
      }
    } else {
      this.#writeAttribute('d', this.#getPathData(centerAndSize));
    }
  }

  #getPathData(centerAndSize: Rectangle): string {
    const isBox = this.#type === 'square' || this.#type === 'rectangle';
    if (isBox && !this.#borderRadius) {
      const { x, y, w, h } = this.getBox();
      return PathUtils.rectangleWithBorderRadius(x, y, w, h, undefined, 0, '0');
    }
    const outline = isBox ? this.#getRoundedOutline(centerAndSize) : this.#getUnscaledOutline();
    return fitOutline(outline, centerAndSize, this.#keepsAspectRatio && this.#type !== 'rectangle');
  }

  #getUnscaledOutline(): Outline {
    return measureOutline(this.getCtx(), this.#type === 'human' ? HUMAN : this.#type);
  }

  #getRoundedOutline(centerAndSize: Rectangle): Outline {
    if (this.#outline) return this.#outline;
    const size = this.getSize();
    const square = new Rectangle(centerAndSize.x - size / 2, centerAndSize.y - size / 2, size, size);
    const outline = outlineWithRadius(
      centerAndSize,
      this.#type === 'square' ? square : this.getBox(),
      this.#borderRadius ?? '',
    );
    // Markers that grow from size 0 get their corners with their first real size.
    if (size > 0) this.#outline = outline;
    return outline;
  }

  #writeAttribute(name: string, value: string | number, initial?: number): void {
    if (value === this.GetProperty(name)) return;
    this.SetProperty(name, value);
    setAttribute(this._elem, name, value, initial);
  }
}
