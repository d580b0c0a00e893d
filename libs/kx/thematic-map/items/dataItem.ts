/*
 * Places a marker, an image or application-drawn content on the map, along with its label. Changes
 * of center, rotation and zoom all end in `placeAt`, which rebuilds the transform from the stored
 * values. Updates rely on this: the new item takes over the old one's fill, marker size, center
 * and angle, and the animator leads it back to its own values through the setters. If the
 * application has a renderer for a state, custom content is redrawn by it, and otherwise the base
 * class shows its default effects.
 */
import { Animator } from '../../plx/anim/animator.ts';
import { CustomAnimation } from '../../plx/anim/customAnimation.ts';
import type { DataAnimationHandler } from '../../plx/anim/dataAnimationHandler.ts';
import { AnimFadeIn, AnimFadeOut } from '../../plx/anim/fades.ts';
import type { Peer } from '../../plx/component/contract.ts';
import { Matrix } from '../../plx/geom/matrix.ts';
import type { Point } from '../../plx/geom/point.ts';
import type { Container } from '../../plx/scene/container.ts';
import type { Displayable } from '../../plx/scene/displayable.ts';
import { Marker } from '../../plx/shapes/marker.ts';
import { Rect } from '../../plx/shapes/rect.ts';
import type { Shape } from '../../plx/shapes/shape.ts';
import type { TextNode } from '../../plx/text/textNode.ts';
import type { ThematicMapDataLayer } from '../dataLayer.ts';
import type { ImageOptions, MarkerOptions, PlaceOptions } from '../mapOptions.ts';
import { ThematicMapCustomItem } from './customItem.ts';
import type { ItemState } from './itemState.ts';
import { MapItem, type StateRenderer } from './mapItem.ts';

/** Distance between a marker and the label above it, in pixels. */
const LABEL_GAP = 4;
const RING_GAP = 2;
const [UPDATE, INSERT] = [1, 2];

/** Current zoom of the map. `scale` is the factor by which markers are enlarged. */
export interface MapPosition {
  /**
   * Factor that turns map units into the units in which items are placed.
   */
  readonly zoom: number;
  readonly scale: number;
}

type Drawn = Shape | ThematicMapCustomItem;

interface DataItemParts {
  readonly label?: TextNode | undefined;
  /** In the units of the map. */
  readonly center: Point;
  /** In radians. */
  readonly rotation?: number;
  readonly locationName?: string | undefined;
}

/** A marker, an image, or content that the application has drawn, centered at one position on the map. */
export class ThematicMapDataItem extends MapItem<MarkerOptions & ImageOptions> {
  /**
   * The same object as `displayable`, kept with its narrower type so that the frame of custom
   * content can be reached.
   */
  readonly #drawn: Drawn;
  readonly #label: TextNode | undefined;
  #center: Point;
  #rotation: number;
  /**
   * Remembered so that `setCenter` and `setRotation` can place the item again without knowing the
   * current zoom.
   */
  #position: MapPosition = { zoom: 1, scale: 1 };

  /**
   * Sets no transform itself. The item takes its place with the first call of `placeAt`,
   * `setCenter` or `setRotation`.
   */
  constructor(
    dataLayer: ThematicMapDataLayer,
    data: MarkerOptions & ImageOptions,
    displayable: Drawn,
    { label, center, rotation = 0, locationName }: DataItemParts,
  ) {
    super(dataLayer, data, displayable, locationName);
    this.#drawn = displayable;
    this.#label = label;
    this.#center = center;
    this.#rotation = rotation;
  }

  override getLabelText(): string | undefined {
    return this.#label?.getTextString() ?? this.data.label;
  }

  getLabel(): TextNode | undefined {
    return this.#label;
  }

  /**
   * Includes the label because it's a separate node: removal and fades would otherwise leave it
   * behind.
   */
  override getDisplayables(): readonly Displayable[] {
    return this.#label ? [this.displayable, this.#label] : [this.displayable];
  }

  override getDatatipColor(): string | undefined {
    return this.data.color;
  }

  override highlight(isDimmed: boolean, alpha: number): void {
    super.highlight(isDimmed, alpha);
    this.#label?.setAlpha(alpha);
  }

  getCenter(): Point {
    return this.#center;
  }

  setCenter(center: Point): void {
    this.#center = center;
    this.placeAt(this.#position);
  }

  getRotation(): number {
    return this.#rotation;
  }

  setRotation(angle: number): void {
    this.#rotation = angle;
    this.placeAt(this.#position);
  }

  /** Called for every step of a zoom, so it changes only the transform. */
  placeAt(position: MapPosition): void {
    this.#position = position;
    const { zoom, scale } = position;
    const [x, y] = [this.#center.x * zoom, this.#center.y * zoom];
    const frame = this.#drawn instanceof ThematicMapCustomItem ? this.#drawn.getFrame() : undefined;
    // Custom content starts at its upper left corner, so it's shifted by half its frame first.
    // Other shapes aren't shifted.
    const centered = frame ? new Matrix().translate(-frame.getWidth() / 2, -frame.getHeight() / 2) : new Matrix();
    // The move to the map position comes last, so scale and rotation don't affect it. With center
    // (100, 50), zoom 2 and scale 1.5, the item is enlarged by 1.5 and placed at (200, 100).
    this.displayable.setMatrix(centered.scale(scale, scale).rotate(this.#rotation).translate(x, y));
    // The label gets only a position, so its text is neither enlarged nor rotated with the marker.
    if (this.#label) this.#placeLabel(this.#label, x, y, scale);
  }

  animateInsert(handler: DataAnimationHandler): void {
    handler.add(new AnimFadeIn(handler.getCtx(), [...this.getDisplayables()], handler.getAnimDur()), INSERT);
  }

  animateUpdate(handler: DataAnimationHandler, old: Peer): void {
    if (!(old instanceof ThematicMapDataItem)) return;
    const animation = new CustomAnimation(handler.getCtx(), undefined, handler.getAnimDur());
    const animator = animation.getAnimator();
    const [from, to] = [old.displayable, this.displayable];
    const fill = to.getFill();
    if (fill && !fill.equals(from.getFill())) {
      to.setFill(from.getFill());
      animator.addProp(Animator.TYPE_FILL, to, to.getFill, to.setFill, fill);
    }
    // Sizes are animated only between two markers. Images and custom content have their new size
    // at once.
    if (to instanceof Marker && from instanceof Marker) {
      const size = to.getCenterDimensions();
      to.setCenterDimensions(from.getCenterDimensions());
      animator.addProp(Animator.TYPE_RECTANGLE, to, to.getCenterDimensions, to.setCenterDimensions, size);
    }
    // The targets have to be saved here, since the next lines overwrite both fields with the start
    // values.
    const [center, rotation] = [this.#center, this.#rotation];
    // Rotates in the shorter direction.
    const rotationDifference = old.#rotation - rotation;
    // Subtracts full turns until the difference is at most half a turn. From 6.0 to 0.2 the
    // difference is 5.8, which rounds to one turn, so the item starts at about -0.28 and turns by
    // 0.48 instead of 5.8.
    this.#rotation = rotation + rotationDifference - 2 * Math.PI * Math.round(rotationDifference / (2 * Math.PI));
    // Also applies the start angle, which was assigned without placing the item.
    this.setCenter(old.#center);
    animator.addProp(Animator.TYPE_NUMBER, this, this.getRotation, this.setRotation, rotation);
    animator.addProp(Animator.TYPE_POINT, this, this.getCenter, this.setCenter, center);
    handler.add(animation, UPDATE);
    old.remove();
  }

  animateDelete(handler: DataAnimationHandler, container: Container): void {
    // The nodes move to the container of the animation, so that they remain visible while they
    // fade.
    for (const node of this.getDisplayables()) container.addChild(node);
    handler.add(new AnimFadeOut(handler.getCtx(), [...this.getDisplayables()], handler.getAnimDur()));
  }

  protected override getEffectShape(): Shape {
    // Custom content may consist of plain SVG elements, so its frame shows the state instead.
    return this.#drawn instanceof ThematicMapCustomItem ? this.#drawn.getFrame() : this.#drawn;
  }

  protected override createRing(): Shape {
    const { x, y, w, h } = this.getEffectShape().getDimensions();
    // The ring leaves the gap on all four sides: a shape at x = -10 that is 20 wide gets a ring at
    // -12 that is 24 wide.
    return new Rect(this.view.getCtx(), x - RING_GAP, y - RING_GAP, w + 2 * RING_GAP, h + 2 * RING_GAP);
  }

  override getPlace(): PlaceOptions {
    return this.data;
  }

  /**
   * The application's renderers only update content that the application has drawn. If a renderer draws nothing, the
   * current content stays.
   */
  protected override drawContent(kind: StateRenderer, state: ItemState, previousState: ItemState): boolean {
    const item = this.#drawn;
    const renderer = this.dataLayer.getOptions()[kind];
    if (!renderer || !(item instanceof ThematicMapCustomItem)) return false;
    const content = this.dataLayer.drawContent(renderer, this.data, { item, state, previousState });
    if (content) item.updateRootElem(content);
    // True even if the renderer drew nothing, so the base class doesn't add its default effects.
    return true;
  }

  #placeLabel(label: TextNode, x: number, y: number, scale: number): void {
    // The label isn't scaled, so the marker's height is scaled here. Other items count as 0 high,
    // which puts their labels relative to the center.
    const height = this.#drawn instanceof Marker ? this.#drawn.getHeight() * scale : 0;
    const { labelPosition, shape } = this.data;
    label.alignCenter();
    if (labelPosition === 'top') {
      label.alignBottom();
      // A marker 20 high at scale 1.5 takes up 30, so the label ends 15 + 4 = 19 above the center.
      label.setTranslate(x, y - height / 2 - LABEL_GAP);
    } else if (labelPosition === 'bottom') {
      label.alignTop();
      label.setTranslate(x, y + height / 2);
    } else {
      label.alignMiddle();
      // The middle of a triangle is closer to its base than to its tip.
      const shift = shape === 'triangleUp' ? height / 6 : shape === 'triangleDown' ? -height / 6 : 0;
      // For the same height of 30, the label moves 5 down in an upward triangle and 5 up in a
      // downward one.
      label.setTranslate(x, y + shift);
    }
  }
}
