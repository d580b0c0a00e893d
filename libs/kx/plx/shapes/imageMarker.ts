import type { Id } from '../component/contract.ts';
import { PathUtils } from '../geom/pathUtils.ts';
import { Rectangle } from '../geom/rectangle.ts';
import { ClipPath } from '../scene/clipPath.ts';
import type { Context } from '../scene/context.ts';
import { SolidFill } from '../scene/solidFill.ts';
import type { Stroke } from '../scene/stroke.ts';
import { setAttribute, urlOf } from '../scene/svgElements.ts';
import { ToolkitUtils } from '../scene/toolkitUtils.ts';
import { Marker } from './marker.ts';
import { Path } from './path.ts';
import type { Shape } from './shape.ts';

/** Image URLs, or classes with a background image. */
export interface MarkerImages {
  readonly source: string;
  /** Without an image for a state, the marker looks the same as without this state. */
  readonly sourceSelected?: string | undefined;
  readonly sourceHover?: string | undefined;
  readonly sourceHoverSelected?: string | undefined;
}

export interface ImageMarkerOptions extends MarkerImages {
  /** CSS border radius. */
  readonly borderRadius?: string | undefined;
  readonly id?: Id;
}

/** A marker that shows an image. It can have other images for the selected and hovered states. */
export class ImageMarker extends Marker {
  readonly #images: MarkerImages;
  readonly #borderRadius: string | undefined;
  #border: { readonly path: Path; readonly stroke: Stroke } | undefined;
  #borderBeforeHollow: Stroke | undefined;
  #clip: ClipPath | undefined;

  constructor(
    context: Context,
    cx: number,
    cy: number,
    width: number,
    height: number,
    { borderRadius, id, ...images }: ImageMarkerOptions,
  ) {
    super(context, 'image', new Rectangle(cx, cy, width, height), id);
    this.#images = images;
    this.#borderRadius = borderRadius === '0' ? undefined : borderRadius || undefined;
    this.#showImage();
    this.#draw();
  }

  /** Returns the larger side. */
  getSize(): number {
    return Math.max(this.getWidth(), this.getHeight());
  }

  /** Value of the SVG attribute: "none" stretches the image. */
  setPreserveAspectRatio(value?: string): void {
    setAttribute(this._elem, 'preserveAspectRatio', value, 'xMidYMid');
  }

  override showHoverEffect(): void {
    this.IsShowingHoverEffect = true;
    this.#showImage();
  }

  override hideHoverEffect(): void {
    this.IsShowingHoverEffect = false;
    this.#showImage();
  }

  override setSelected(isSelected: boolean): void {
    if (isSelected === this.IsSelected) return;
    this.IsSelected = isSelected;
    this.#showImage();
  }

  /** Draws a border inside the edge of the image. The marker itself has no stroke. */
  override setStroke(stroke?: Stroke): void {
    const old = this.#border?.path;
    if (!stroke || stroke.getWidth() <= 0) {
      this.#border = undefined;
      old?.removeFromParent();
      old?.destroy();
      return;
    }
    const path = old ?? new Path(this.getCtx());
    this.#border = { path, stroke };
    path.setCmds(this.#getOutline(stroke.getWidth()));
    path.setStroke(stroke);
    if (old) return;
    path.setFill(SolidFill.invisibleFill());
    this.addChild(path);
  }

  /** Toggles between the image and only its border, in the given color. */
  override setHollow(color?: string, strokeWidth?: number): void {
    const border = this.#border?.stroke;
    super.setHollow(color, strokeWidth);
    if (this.isHollow()) this.#borderBeforeHollow = border;
    else this.setStroke(this.#borderBeforeHollow);
    setAttribute(this._elem, 'display', this.isHollow() ? 'none' : undefined);
  }

  override copyShape(): Shape {
    const [cx, cy, width, height] = [this.getCx(), this.getCy(), this.getWidth(), this.getHeight()];
    const options = { ...this.#images, borderRadius: this.#borderRadius };
    return new ImageMarker(this.getCtx(), cx, cy, width, height, options);
  }

  override destroy(): void {
    super.destroy();
    this.#clipImage();
  }

  /** Does nothing: the images show the state. */
  override UpdateSelectionEffect(): void {}

  protected override _updateSvgProperties(): void {
    this.#draw();
  }

  #draw(): void {
    const { x, y, w, h } = this.getBox();
    for (const [name, value] of Object.entries({ x, y, width: w, height: h })) setAttribute(this._elem, name, value, 0);
    if (this.#borderRadius) this.#clipImage(this.#getOutline(0));
    if (this.#border) this.#border.path.setCmds(this.#getOutline(this.#border.stroke.getWidth()));
  }

  /** Returns the path of a line of this width, inside the edge. */
  #getOutline(lineWidth: number): string {
    const { x, y, w, h } = this.getBox();
    const inset = lineWidth / 2;
    const [width, height] = [Math.max(0, w - lineWidth), Math.max(0, h - lineWidth)];
    const reference = Math.min(w, h);
    return PathUtils.rectangleWithBorderRadius(x + inset, y + inset, width, height, this.#borderRadius, reference, '0');
  }

  /**
   * Clips with an inline style on the image, so that the clip path moves with it. Other clip paths use the parent's
   * coordinates.
   */
  #clipImage(outline?: string): void {
    const definitions = this.getCtx().getDefinitions();
    const old = this.#clip;
    this.#clip = undefined;
    if (outline) {
      this.#clip = new ClipPath();
      this.#clip.addPath(outline);
      this._elem.style.clipPath = urlOf(definitions.useClipPath(this.#clip));
    }
    if (old) definitions.releaseClipPath(old);
  }

  #showImage(): void {
    const {
      source,
      sourceSelected = source,
      sourceHover = source,
      sourceHoverSelected = sourceSelected,
    } = this.#images;
    const [plain, hovered] = this.IsSelected ? [sourceSelected, sourceHoverSelected] : [source, sourceHover];
    const name = this.IsShowingHoverEffect ? hovered : plain;
    setAttribute(this._elem, 'href', ToolkitUtils.getImageUrl(this.getCtx(), name) || undefined);
  }
}
